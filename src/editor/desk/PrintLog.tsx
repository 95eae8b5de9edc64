/*
 * Shows a corner button for the print log, amber while the log is kept, together with the dialog
 * that the button opens. Both share the state's printLog: a click only flips its editing flag, and
 * the dialog, which is rendered here all the time, opens or closes by that flag.
 */
import { BookText } from 'lucide-react';
import { setEditPrintLog } from '../../actions/printers/printLogSettings';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { CornerButton } from './CornerButton';
import { OpenLogButton } from './OpenLogButton';
import { PrintLogDialog } from './PrintLogDialog';

/** Opens the settings of the design's print log, and says whether it is kept. */
export const PrintLog = () => {
  const { dispatch } = useAppStore();
  const { enabled, editing } = useAppState(({ printLog }) => printLog);
  return (
    <>
      <OrvPopper
        hoverable
        position="top center"
        content={
          <>
            Print Log - {enabled ? 'Enabled' : 'Disabled'} <OpenLogButton />
          </>
        }
      >
        <span>
          <CornerButton
            label="Print Log"
            icon={BookText}
            color={enabled ? 'amber' : undefined}
            onClick={() => dispatch(setEditPrintLog(!editing))}
          />
        </span>
      </OrvPopper>
      <PrintLogDialog />
    </>
  );
};
