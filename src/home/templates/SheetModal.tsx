/*
 * Shows the sheet picker in a modal whose state belongs to the desk: it is open as long as the
 * desk holds a printer for a page design. Choosing a template and closing both go through the
 * desk's chooseSheet, which clears that printer and so closes the modal.
 */
import { Alert, Button } from '@mantine/core';
import { Grid3x3 } from 'lucide-react';
import { setSetting } from '../../actions/window/settings';
import { CUSTOM_SHEET_HELP } from '../../lib/links';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { LateModal } from '../../widgets/LateModal';
import type { PrinterDesk } from '../printers/usePrinterDesk';
import { SheetPicker } from './SheetPicker';
import styles from './SheetPicker.module.css';

/** A page design begins with the sheet that it is printed on. */
const SheetModal = ({ desk }: { desk: PrinterDesk }) => {
  const { dispatch } = useAppStore();
  // This is the application's setting, not a state of the modal, so a change made in the picker
  // also shows in the settings.
  const isMetric = useAppState(({ settings }) => settings.metric);
  // Closing hands over null, for which chooseSheet begins no design.
  return (
    <LateModal
      opened={desk.sheetPrinter !== null}
      onClose={() => desk.chooseSheet(null)}
      size={720}
      closeButtonProps={{ 'aria-label': 'Close' }}
      title={
        <span className={styles.title}>
          <Grid3x3 size={20} />
          Page Templates / Sheets
        </span>
      }
    >
      <SheetPicker
        didSelect={desk.chooseSheet}
        isMetric={isMetric}
        setMetric={(metric) => dispatch(setSetting('metric', metric))}
      />
      <Alert mt="lg" title="Are we missing a template?">
        <p className={styles.missing}>You can add your own sheet dimensions easily.</p>
        <Button component="a" href={CUSTOM_SHEET_HELP} variant="default">
          Learn to Customize a Sheet
        </Button>
      </Alert>
    </LateModal>
  );
};

export default SheetModal;
