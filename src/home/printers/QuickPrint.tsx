/*
 * Prints chosen PDF files on one label printer without opening a design. A click asks the main
 * process for files and queues their paths; hovering shows help and the settings that apply to
 * such prints. Those settings are stored under the printer's id through one setter, and the values
 * shown come from the printer's defaultConfig.
 */
import { Button, Text } from '@mantine/core';
import { FileText } from 'lucide-react';
import { useState } from 'react';
import { setPrinterSetting } from '../../actions/printers/printerSetting';
import { leadingNumber } from '../../lib/numbers';
import { request } from '../../messages/window/messages';
import {
  CUT_MODE,
  CUT_MODE_DEFAULT,
  DARKNESS,
  DEFAULT_DARKNESS,
  DEFAULT_SPEED,
  PRINTER_SETTINGS_PDF_COPIES,
  SPEED,
} from '../../model/constants';
import type { PrinterRecord } from '../../model/records';
import { queuePDFPaths } from '../../printjobs/pdfJobs';
import { PrinterSettings } from '../../printpanel/settings/PrinterSettings';
import { useAppStore } from '../../widgets/appStore';
import { LabeledInput } from '../../widgets/LabeledInput';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './Printers.module.css';

/** Settings that a design may choose, and what holds for those that don't. Nothing else is kept for the printer. */
const defaultKeys: Readonly<Record<string, string>> = {
  [SPEED]: DEFAULT_SPEED,
  [DARKNESS]: DEFAULT_DARKNESS,
  [CUT_MODE]: CUT_MODE_DEFAULT,
};

/** Prints whole PDF files on a label printer, each page as a label, and keeps how it prints by itself. */
export const QuickPrint = ({ printer, color }: { printer: PrinterRecord; color: string }) => {
  const { dispatch } = useAppStore();
  const { id, name } = printer;
  // PrinterSettings reports the key a design would use, and defaultKeys turns it into the one
  // stored for the printer, such as SPEED into DEFAULT_SPEED. The lookup can't miss as long as the
  // names offered are the keys of that same table.
  const set = (key: string, value: unknown) => dispatch(setPrinterSetting(id, key, value));
  const choose = async () => {
    try {
      const { filePaths } = await request('openDialog', {
        title: 'Choose PDF',
        message: `Select a PDF to print to ${name}.`,
        buttonLabel: 'Print',
        properties: ['openFile', 'multiSelections'],
        filters: [{ name: 'PDF Files', extensions: ['pdf'] }],
      });
      // Passes paths and not contents, unlike dropped files, which are queued with a function that
      // reads them.
      await dispatch(queuePDFPaths({ paths: filePaths, printerId: id, showError: true }));
    } catch (error) {
      // Catches a failed dialog as well as a failed queueing; as a click handler isn't awaited,
      // the error would otherwise end as an unhandled rejection.
      console.error(`choose PDF: ${(error as Error).message}`);
    }
  };
  return (
    <OrvPopper
      hoverable
      position="bottom right"
      content={
        <div className={styles.help}>
          <Text fw={600}>
            <FileText /> Select a PDF to print to {name}
          </Text>
          <ul>
            <li>The PDF dimensions must match the label dimensions</li>
            <li>The printer should be calibrated for this size label</li>
            <li>Drag-and-drop PDFs to this button for quick printing</li>
          </ul>
          <PdfCopies
            stored={printer.defaultConfig[PRINTER_SETTINGS_PDF_COPIES]}
            store={(copies) => set(PRINTER_SETTINGS_PDF_COPIES, copies)}
          />
          <PrinterSettings
            printer={printer}
            names={Object.keys(defaultKeys)}
            change={(key, value) => set(defaultKeys[key]!, value)}
          />
        </div>
      }
    >
      <Button
        variant="outline"
        color={color}
        px={8}
        aria-label={`Print PDF Files on ${name}`}
        onClick={choose}
      >
        <FileText />
      </Button>
    </OrvPopper>
  );
};

interface PdfCopiesProps {
  readonly stored: unknown;
  /**
   * An empty string stands for no count of its own, and the field then shows its placeholder of 1.
   */
  readonly store: (copies: number | '') => void;
}

const PdfCopies = ({ stored, store }: PdfCopiesProps) => {
  // What is stored comes back with the next list of printers.
  const [typed, setTyped] = useState<string | null>(null);
  // Typed text wins over the stored count until the field loses focus. An emptied field stays
  // empty, because ?? falls back only on null, not on an empty string.
  return (
    <LabeledInput
      leftLabel="Copies"
      inputMode="numeric"
      placeholder="1"
      value={typed ?? String(stored || '')}
      onChange={({ currentTarget }) => {
        // Whole copies only: 2.7 becomes 2, while 0.5 becomes 0 and is stored as an empty string,
        // like negative numbers and NaN.
        const copies = Math.trunc(leadingNumber(currentTarget.value));
        // Keeps the raw text, so the field doesn't jump to the stored number while the user is
        // still typing.
        setTyped(currentTarget.value);
        store(copies > 0 ? copies : '');
      }}
      onBlur={() => setTyped(null)}
    />
  );
};
