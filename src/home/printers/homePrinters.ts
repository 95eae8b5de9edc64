import type { DefaultPrinter } from '../../model/defaultPrinter';
import { kindOfTarget, type PrinterKind, TARGET_ADDRESS } from '../../model/printerGroups';
import type { AppStateRecord, PrinterRecord } from '../../model/records';
import { printerChoices, targetPrinters } from '../../printpanel/printers/printerChoices';

/** A printer as Home shows it. */
export interface HomePrinter {
  readonly kind: PrinterKind;
  /** By this a design window finds it. */
  readonly id: string;
  readonly name: string;
  /** What the user calls it. */
  readonly text: string;
  /** Everything about a USB printer. */
  readonly printer?: PrinterRecord;
  /** What is kept of it as the default printer. */
  readonly record: DefaultPrinter & Partial<PrinterRecord>;
}

/** Every printer but the preview, in the order of all lists. */
export const homePrinters = (printers: AppStateRecord['printers']): readonly HomePrinter[] => [
  ...printerChoices(printers).flatMap(({ kind, text, printer }) =>
    printer ? { kind, id: printer.id, name: printer.name, text, printer, record: printer } : [],
  ),
  ...targetPrinters(printers).map(({ id: target, name, defaultConfig }) => {
    const id = TARGET_ADDRESS + target;
    return { kind: kindOfTarget(target), id, name, text: name, record: { id, name, defaultConfig } };
  }),
];

/** Its family names a printer anew as soon as it has told its model. */
const renamed = { from: '4B-USB', to: 'tovik' };

/** The listed printer that is the stored default. */
export const detectedDefault = (
  printers: readonly HomePrinter[],
  stored: DefaultPrinter | null,
): HomePrinter | undefined =>
  stored
    ? printers.find(
        ({ kind, id, name }) =>
          (id === stored.id && name === stored.name) ||
          (kind === 'usb' &&
            stored.id.startsWith(renamed.from) &&
            id === stored.id.replace(renamed.from, renamed.to)),
      )
    : undefined;
