/*
 * Lists the desk's printers under a heading for each kind, in the order of printerGroups. With no
 * printers it shows advice instead, and the note about refused USB access goes above either.
 */
import { printerGroups } from '../../model/printerGroups';
import { UsbRefused } from '../../printpanel/printers/UsbRefused';
import { NoPrinters } from './NoPrinters';
import { PrinterCard } from './PrinterCard';
import styles from './Printers.module.css';
import { SourceHint } from './SourceHint';
import type { PrinterDesk } from './usePrinterDesk';

/** Every printer that there is, each with what can be begun on it. */
export const Printers = ({ desk }: { desk: PrinterDesk }) => {
  // While the search still runs an empty element holds the place, so that "No Printers Detected"
  // doesn't show before the search has ended.
  if (desk.printers.length === 0)
    return desk.isSearching ? (
      <div />
    ) : (
      <div>
        <UsbRefused />
        <NoPrinters />
      </div>
    );
  return (
    <div>
      <UsbRefused />
      {printerGroups.map(({ kind, title }) => {
        // A printer whose kind has no entry in printerGroups would be left out. Groups without
        // printers get no heading.
        const printers = desk.printers.filter((printer) => printer.kind === kind);
        if (printers.length === 0) return null;
        return (
          <section key={kind} aria-labelledby={`${kind}-printers`}>
            <h2 id={`${kind}-printers`}>{kind === 'usb' ? 'USB Thermal Printers' : title}</h2>
            <ul className={styles.list}>
              {printers.map((printer) => (
                <PrinterCard key={printer.id} of={printer} desk={desk} />
              ))}
            </ul>
          </section>
        );
      })}
      <SourceHint />
    </div>
  );
};
