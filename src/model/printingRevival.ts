/*
 * Turns the JSON text of a message back into records, with defaults for what it lacks. Jobs and
 * commands both pass through `parse` and `revivePrinter`, which runs again for each printer listed
 * in another's capabilities.
 */
import type { Values } from '../lib/values';
import { MOCK_TARGET_PRINTER } from './constants';
import { PrintCommandRecord, PrinterRecord, PrintJobRecord, UnprintableAreaRecord } from './records';

/** A printer that arrived as plain values; equal printers give equal records. */
export const revivePrinter = (values: Values): PrinterRecord =>
  PrinterRecord({
    ...values,
    unprintable: UnprintableAreaRecord(values.unprintable),
    defaultConfig: values.defaultConfig && reviveCapabilities(values.defaultConfig),
  });

/** Behind the preview printer stand others. */
const reviveCapabilities = (capabilities: Values): Values => {
  // The recursion ends at a printer whose capabilities hold no such list.
  const targets = capabilities[MOCK_TARGET_PRINTER];
  return Array.isArray(targets)
    ? { ...capabilities, [MOCK_TARGET_PRINTER]: targets.map(revivePrinter) }
    : capabilities;
};

/** A job from its transfer text, without its picture. */
export const revivePrintJob = (text: string): PrintJobRecord => {
  // These four have no default in `PrintJobRecord`. They are set only where they hold something,
  // so other jobs lack the keys.
  const { photos, placed, ahead, isCommanded, ...values } = parse(text);
  const job = PrintJobRecord({ ...values, printer: revivePrinter(values.printer ?? {}), image: null });
  const known = { photos, placed, ahead, isCommanded };
  return { ...job, ...Object.fromEntries(Object.entries(known).filter(([, value]) => value)) };
};

export const printCommandFromJSON = (text: string): PrintCommandRecord => {
  const values = parse(text);
  return PrintCommandRecord({ ...values, printer: revivePrinter(values.printer ?? {}) });
};

/**
 * Malformed text already throws in `JSON.parse`; the check stops valid JSON such as `null` or `5`.
 */
const parse = (text: string): Values => {
  const values: unknown = JSON.parse(text);
  if (typeof values !== 'object' || values === null) throw new Error('The print request holds no job');
  return values;
};
