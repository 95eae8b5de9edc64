/*
 * Stands between the preview printer and the groups of printers that do the printing. A job names
 * its target by an id, whose kind decides which group gets the document, while names serve for
 * display and are made distinct when listed. Driver settings and papers come from the first group
 * that has drivers, with a fallback where none has.
 */
import { MOCK_TARGET_PRINTER } from '../../model/constants';
import { kindOfTarget, printerTurnsLabels } from '../../model/printerGroups';
import type { PrintJobRecord } from '../../model/records';
import { repeaterOf } from '../../model/repeats';
import type { SheetGeometry } from '../../model/sheets';
import type {
  FinishedDocument,
  PrinterDrivers,
  TargetPrinter,
  TargetPrinters,
  WindowsPaper,
} from '../groups';

/** The printers behind the preview printer, those of the system and of the network. */
export class Targets {
  constructor(private readonly groups: readonly TargetPrinters[]) {}

  list(): readonly TargetPrinter[] {
    return withDistinctNames(this.groups.flatMap((group) => group.list()));
  }

  /** Prints the job's finished document on the printer that the job names. */
  async printPDF(
    path: string,
    sheet: SheetGeometry,
    job: PrintJobRecord,
    { signal, onWait, onTrouble }: Pick<FinishedDocument, 'signal' | 'onWait' | 'onTrouble'>,
  ): Promise<void> {
    const { config, copies } = job;
    const id: string = config[MOCK_TARGET_PRINTER];
    // The id alone picks the group, and the group then finds the printer by the same id.
    const printers = this.groups.find(({ kind }) => kind === kindOfTarget(id));
    if (!printers) throw new Error('Printer not found');
    await printers.print(id, {
      path,
      copies: repeaterOf(job) === 'printer' ? copies : 1,
      width: sheet.width,
      height: sheet.height,
      isPortrait: !(config.rotate && printerTurnsLabels(config)),
      config,
      signal,
      onWait,
      onTrouble,
    });
  }

  /** The driver settings of a system printer as base64 text, to print with them later. */
  async generateSystemPrinterSettings(printerName: string): Promise<string | null> {
    // Without drivers the result is the text 'unsupported', not null, so callers have to tell it
    // from real settings.
    const settings = this.drivers?.getPrinterSettings(printerName);
    if (settings) return withPrefix('Could not generate printer settings: ', settings);
    console.info('mock generateSystemPrinterSettings not supported outside windows');
    return 'unsupported';
  }

  async listPapers(printerName: string): Promise<readonly WindowsPaper[]> {
    const papers = this.drivers?.listPapers(printerName);
    return papers ? withPrefix('Could not list papers: ', papers) : [];
  }

  private get drivers(): PrinterDrivers | undefined {
    return this.groups.find(({ drivers }) => drivers)?.drivers;
  }
}

const MOST_LETTERS = 80;

const shortened = (text: string): string => {
  // Splits by code point, so that a cut can't halve a surrogate pair. 80 letters stay as they are;
  // 81 become 79 and the ellipsis.
  const letters = Array.from(text);
  return letters.length > MOST_LETTERS ? `${letters.slice(0, MOST_LETTERS - 1).join('')}…` : text;
};

/** Names are what their owners, or anybody on the network, made them. Those that are the same need more. */
export const withDistinctNames = (printers: readonly TargetPrinter[]): readonly TargetPrinter[] => {
  const count = new Map<string, number>();
  // Shortening comes before counting, since long names that differ only near their end become
  // equal by it.
  const short = printers.map((printer) => ({ ...printer, name: shortened(printer.name) }));
  for (const { name } of short) count.set(name, (count.get(name) ?? 0) + 1);
  return short.map((printer) => {
    const { id, name, ownName = id } = printer;
    // Two printers named "Etiketten" both get an addition, not just the second. Without an own
    // name that is the id.
    return count.get(name) === 1 ? printer : { ...printer, name: `${name} (${shortened(ownName)})` };
  });
};

/**
 * The log gets the whole error with its stack; the caller gets a new one with the prefixed
 * message.
 */
const withPrefix = <T>(prefix: string, outcome: Promise<T>): Promise<T> =>
  outcome.catch((error: Error) => {
    console.error(prefix, error);
    throw new Error(prefix + error.message);
  });
