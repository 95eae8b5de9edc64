/*
 * Draws the print log button with its hover card, and mounts the dialog next to it. Button and
 * dialog meet in the store: a click flips the editing flag there, and nothing is passed to the
 * dialog directly.
 */
import { HoverCard } from '@mantine/core';
import { BookText } from 'lucide-react';
import { setEditPrintLog } from '../../../actions/printLog';
import { useAppState, useAppStore } from '../../../widgets/appStore';
import { CornerButton } from './CornerButton';
import { PrintLogDialog } from './PrintLogDialog';

/** Opens the settings of the design's print log, and says whether it is kept. */
export const PrintLog = () => {
  const { dispatch } = useAppStore();
  // The two flags are independent: enabled sets the colour and the hover text, and editing is read
  // just to be reversed by the next click.
  const { enabled, editing } = useAppState(({ printLog }) => printLog);
  return (
    <>
      <HoverCard position="top" openDelay={500}>
        <HoverCard.Target>
          <span>
            <CornerButton
              label="Print Log"
              icon={BookText}
              color={enabled ? 'amber' : undefined}
              onClick={() => dispatch(setEditPrintLog(!editing))}
            />
          </span>
        </HoverCard.Target>
        <HoverCard.Dropdown>Print Log - {enabled ? 'Enabled' : 'Disabled'}</HoverCard.Dropdown>
      </HoverCard>
      <PrintLogDialog />
    </>
  );
};
