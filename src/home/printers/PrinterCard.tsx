import { Button } from '@mantine/core';
import { ChevronDown, ChevronRight, Printer, StickyNote, Wifi } from 'lucide-react';
import { request } from '../../messages/window/messages';
import { CMD_UPGRADE, MOCK_MODE, MOCK_MODE_PRINT } from '../../model/constants';
import { TARGET_ADDRESS } from '../../model/printerGroups';
import { PrinterNotResponding } from '../../printpanel/printers/PrinterNotResponding';
import type { PrinterChoice } from '../../printpanel/printers/printerChoices';
import { useAppStore } from '../../widgets/appStore';
import styles from './Printers.module.css';
import { QuickPrint } from './QuickPrint';
import { usePdfDrop } from './usePdfDrop';

interface PrinterCardProps {
  readonly choice: PrinterChoice;
  readonly isOpen: boolean;
  readonly toggle: () => void;
}

/** A printer. PDF files that are dropped on the card of a label printer are printed on it. */
export const PrinterCard = ({ choice, isOpen, toggle }: PrinterCardProps) => {
  const { kind, id, text, printer } = choice;
  const { dispatch } = useAppStore();
  const { isDropping, ...dropZone } = usePdfDrop(printer?.id, dispatch);
  const isShown = isOpen || Array.isArray(printer?.defaultConfig[CMD_UPGRADE]);
  const Chevron = isShown ? ChevronDown : ChevronRight;
  const newLabel = () =>
    request(
      'newWindow',
      printer
        ? { printer: printer.id }
        : { printer: TARGET_ADDRESS + id, printerConfig: { [MOCK_MODE]: MOCK_MODE_PRINT } },
    );
  return (
    <li
      className={styles.card}
      data-open={isShown || undefined}
      data-silent={printer?.notResponding || undefined}
      data-dropping={isDropping || undefined}
      {...dropZone}
    >
      <div className={styles.title}>
        {printer?.notResponding && <PrinterNotResponding printer={printer} className={styles.marker} />}
        <button type="button" className={styles.name} aria-expanded={isShown} onClick={toggle}>
          {kind === 'system' && <Printer size={16} strokeWidth={1.75} />}
          {kind === 'network' && <Wifi size={16} strokeWidth={1.75} />}
          <span>{text}</span>
          <Chevron size={16} strokeWidth={1.75} />
        </button>
      </div>
      {isShown && (
        <div className={styles.content}>
          <Button
            variant={printer ? 'filled' : 'outline'}
            leftSection={<StickyNote size={16} strokeWidth={1.75} />}
            onClick={newLabel}
          >
            New Label
          </Button>
          {printer && <QuickPrint printer={printer} />}
        </div>
      )}
    </li>
  );
};
