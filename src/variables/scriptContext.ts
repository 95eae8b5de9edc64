/*
 * Builds the `context` object of a user script from the app state and the place where the script
 * runs. Both places share the `saved` part; a variable script gets the raw variable values and the
 * data rows, a print log script the facts of one job. That job is the caller's, else the one in
 * the print queue, else a blank one for the selected printer.
 */
import { baseName, folderOf } from '../lib/paths';
import type { Values } from '../lib/values';
import { type AppStateRecord, PrinterRecord, PrintJobRecord } from '../model/records';
import { variableRecordsToSimpleJS } from '../model/references';
import { KIND_PREFIX_SYS, SYS_ROW } from '../model/variableKinds';
import { formatDate } from './dates';
import { scriptHost } from './scriptHost';

/** Where a script runs; it decides what the script can read. */
export type ScriptContextLocation = 'Variable' | 'PrintLog';

/** What a script sees as `context`. Designs hold scripts that read these names. */
export const getScriptContext = (
  location: ScriptContextLocation,
  state: AppStateRecord,
  { job }: { job?: PrintJobRecord } = {},
): Values => {
  // With no saved design, spreading this adds nothing, so the script finds no `saved` field at
  // all.
  const saved = state.saved && {
    saved: {
      path: state.saved.path,
      dir: folderOf(state.saved.path),
      name: baseName(state.saved.path),
    },
  };
  if (location === 'PrintLog') return { ...saved, ...printLogContext(state, job) };
  // The type rules this out, but a cast or untyped caller can still get here.
  if (location !== 'Variable') throw new Error('unknown context location');
  return {
    ...saved,
    variables: variableRecordsToSimpleJS(state.canvasRecord.present.variables),
    row: state.dataImport.selectedRow,
    headers: state.dataImport.header,
    data: state.dataImport.data,
  };
};

/** One print job as the print log tells of it. */
export const printLogContext = (
  { canvasRecord, dataImport, printQueue, saved, selectedPrinter }: AppStateRecord,
  job: PrintJobRecord | null = printQueue.job,
): Values => {
  // A default stands in for undefined only, so a caller that passes null skips the queue's job and
  // gets the blank record.
  const { printer, copies, variables } =
    job ?? PrintJobRecord({ printer: selectedPrinter ?? PrinterRecord() });
  // `selectedRow` counts from 0 and the log from 1, so row 0 is logged as 1 unless the job brings
  // its own row text.
  return {
    date: formatDate(new Date(), 'LL LTS'),
    design: saved?.path ? baseName(saved.path) : 'Untitled',
    computer: scriptHost().computerName,
    printer: printer.nickname ? `${printer.nickname} - ${printer.name}` : printer.name,
    headers: dataImport.header,
    row: variables?.[`${KIND_PREFIX_SYS}:${SYS_ROW}`] ?? dataImport.selectedRow + 1,
    copies: String(copies),
    variables: withoutPictures(variables ?? variableRecordsToSimpleJS(canvasRecord.present.variables)),
  };
};

/** A log keeps nobody's photo. */
const withoutPictures = (variables: Values): Values =>
  Object.fromEntries(
    Object.entries(variables).map(([name, value]) => [
      name,
      String(value).startsWith('data:image/') ? '(picture)' : value,
    ]),
  );
