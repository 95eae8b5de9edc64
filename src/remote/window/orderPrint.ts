import { importFailure } from '../../actions/data/importFailure';
import { readOrder } from '../../actions/data/imports';
import { importFileDialog } from '../../actions/data/userImports';
import { noteOfWindow, noteSuccess } from '../../actions/document/notes';
import { showErrorBox } from '../../actions/window/windowDialogs';
import { UnreadableFile } from '../../import/readers/files';
import { baseName } from '../../lib/paths';
import { valueHash } from '../../lib/valueHash';
import { request } from '../../messages/window/messages';
import { PRINTER_ROWS } from '../../model/constants';
import type { Note } from '../../model/openFile';
import type { OrderFile, OrderOutcome, OrderState, OrderToGoOn, PrintedRows } from '../../model/orders';
import type { AppStateRecord, ImportRecord } from '../../model/records';
import type { Store } from '../../model/store';
import { drawWhole } from '../../printjobs/PrintQueueActions';
import type { Print } from '../../printjobs/print';
import { savedDesignFor, withFileNow } from '../../printjobs/savedDesign';
import { printOfProgram } from '../../printjobs/takePrint';
import { loadVariableLibraries } from '../../variables/libraries';
import { queueForRowString, rowStringForQueue } from '../../variables/rowQueue';
import { valuesLocale } from '../../variables/valuesLocale';
import { missingPrinter, printerOfOrders } from './missingPrinter';
import { type RendererCommander, reportFailure } from './RendererCommander';

/** How long a printed file stays, for the eyes of whoever put it there. */
const BatchWatchDeleteDelayMs = 3000;

/** Labels that are drawn, or wait for their printer. */
interface Begun {
  readonly claim: string;
  readonly rows: PrintedRows;
  /** How many have come out. Rejects with why the others haven't, once nothing more comes. */
  readonly printed: Promise<number>;
}

/** Prints what is left of an order. */
export type GoOn = (order: OrderToGoOn) => void;

/**
 * Prints an order that nobody else has, and leaves the window as it is. Resolves when its labels came out or somebody was
 * told why not, and answers false when another computer has it, and may still give it up.
 */
export const printOrder = async (
  store: Store,
  commander: RendererCommander,
  order: OrderFile | OrderToGoOn,
  goOn: GoOn,
): Promise<boolean> => {
  // Other programs' labels go on while these are drawn or wait for paper.
  const begun = await commander.enqueue(() => beginOrder(store, order, goOn));
  if (begun === 'elsewhere') return false;
  if (begun) await settle(store, order, begun, goOn);
  return true;
};

const settle = async (
  store: Store,
  order: OrderFile,
  { claim, rows, printed }: Begun,
  goOn: GoOn,
): Promise<void> => {
  try {
    const count = await printed;
    // The next order begins when this one is known as printed: it would come twice after a power failure.
    await note(order, claim, 'printed', rows);
    const labels = count === 1 ? '1 label' : `${count} labels`;
    noteSuccess('order', `Printed from the batch folder: ${baseName(order.path)}, ${labels}.`);
  } catch (error) {
    await note(order, claim, 'stopped', rows);
    const outcome = await outcomeOf(order);
    void tellOrderFailure(store, order, error as Error, outcome && waysOn(order, outcome, goOn));
    return;
  }
  setTimeout(
    () =>
      request('removeOrder', order).catch((error: Error) =>
        tellOrder(order, `It has printed, and can not be removed. ${error.message}`),
      ),
    BatchWatchDeleteDelayMs,
  );
};

const beginOrder = async (
  store: Store,
  order: OrderFile | OrderToGoOn,
  goOn: GoOn,
): Promise<Begun | 'elsewhere' | null> => {
  const { dispatch, getState } = store;
  let claim: string | null = null;
  try {
    const answer = await request('claimOrder', order);
    if (answer.isInDoubt) await tellDoubt(order, goOn);
    claim = answer.claim;
    const labelsOut = 'labelsOut' in order ? order.labelsOut : 0;
    if (claim === null) {
      if (answer.isElsewhere) return 'elsewhere';
      if ('labelsOut' in order) tellOrder(order, 'It was changed, removed or printed meanwhile');
      return null;
    }
    const list = await readOrder(order.path, getState());
    const design = savedDesignFor(await withFileNow(getState()), list, order.path);
    const fault = columnsFault(design);
    if (fault) throw new Error(fault);
    const printer = printerOfOrders(getState());
    if (!printer) throw new Error(missingPrinter(getState()));
    const { data } = list;
    const rows = { count: data.length, hash: valueHash(data) };
    const left = await rowsBehind(rowsBefore(answer.printed, data), design);
    if (left === NO_ROWS) return { claim, rows, printed: Promise.resolve(0) };
    // The sheet with empty places has come out.
    const options = { ...(labelsOut > 0 && { skip: 0 }), rows: left, labelsOut };
    const requestRef = `batch-${crypto.randomUUID()}`;
    const print = await dispatch(printOfProgram(options, { requestRef, asker: 'order', printer, design }));
    // Whoever has taken the order over meanwhile prints it.
    claim = await request('noteOrder', { order, claim, state: 'printing', requestRef });
    return claim === null ? 'elsewhere' : { claim, rows, printed: printedLabels(store, print!) };
  } catch (error) {
    void tellOrderFailure(store, order, error as Error);
    if (claim !== null) await note(order, claim, 'stopped');
    return null;
  }
};

const printedLabels = async ({ dispatch }: Store, print: Print): Promise<number> => {
  const ended = request('orderEnded', print.id);
  const drawing = dispatch(drawWhole(print));
  drawing.catch((error: Error) => reportFailure(print.id, error));
  const fault = await ended;
  if (fault !== null) throw new Error(fault);
  return (await drawing).queued;
};

let isBoxOpen = false;

/** The next orders go on, and add no second box to one that is still open. */
const tellOrderFailure = async (
  { dispatch }: Store,
  order: OrderFile,
  error: Error,
  actions?: Note['actions'],
): Promise<void> => {
  const failure = importFailure(error);
  tellOrder(order, failure?.text ?? error.message, actions);
  if (!failure || isBoxOpen) return;
  isBoxOpen = true;
  try {
    await showErrorBox(failure.title, failure.text);
    if (error instanceof UnreadableFile) await dispatch(importFileDialog());
  } finally {
    isBoxOpen = false;
  }
};

const NO_ROWS = '';

/** Those that are left of a file which was still being written when it first printed. */
const rowsBehind = async (count: number, design: AppStateRecord): Promise<string | null> => {
  if (count === 0) return null;
  await loadVariableLibraries();
  const text = design.labelConfig.printerConfig[PRINTER_ROWS];
  const chosen = queueForRowString(text, design.dataImport, valuesLocale(design));
  const left = new Map([...chosen].filter(([row]) => row > count));
  return rowStringForQueue(left, 0) ?? NO_ROWS;
};

/** How many rows came out while the file was still being written. */
const rowsBefore = (printed: PrintedRows | null, data: ImportRecord['data']): number =>
  printed && valueHash(data.slice(0, printed.count)) === printed.hash ? printed.count : 0;

/** In the log as in the window: nobody may sit there. */
export const tellOrder = (
  { path }: Pick<OrderFile, 'path'>,
  fault: string,
  actions?: Note['actions'],
): void => {
  console.error(`fsWatcherBatch ${path} was not printed: ${fault}`);
  noteOfWindow(`${baseName(path)} in the batch folder: ${fault.replace(/\.$/, '')}.`, actions);
};

/** What was cut off in the middle can go on there. */
export const tellDoubt = async (
  order: OrderFile,
  goOn: GoOn,
  reason = 'The program ended while it was printing',
): Promise<void> => {
  const outcome = await outcomeOf(order);
  const labels = outcome?.text ?? 'Please check which labels came out';
  tellOrder(
    order,
    `${reason}. ${labels}. All of it prints again when the file is put there anew`,
    outcome && waysOn(order, outcome, goOn),
  );
};

const outcomeOf = (order: OrderFile): Promise<OrderOutcome | undefined> =>
  request('outcomeOfOrder', order).then(
    (outcome) => outcome ?? undefined,
    () => undefined,
  );

const waysOn = (order: OrderFile, { labelsOut: counts }: OrderOutcome, goOn: GoOn): Note['actions'] =>
  new Map(
    counts.map((labelsOut) => [`Print from Label ${labelsOut + 1}`, () => goOn({ ...order, labelsOut })]),
  );

const note = async (order: OrderFile, claim: string, state: OrderState, rows?: PrintedRows) => {
  try {
    await request('noteOrder', { order, claim, state, ...(rows && { rows }) });
  } catch (error) {
    tellOrder(order, (error as Error).message);
  }
};

/** Why an order's labels would have nothing of it; null where it has any of the columns that they show. */
const columnsFault = (design: AppStateRecord): string | null => {
  const shown = design.canvasRecord.present.variables.filter(({ inUse }) => inUse);
  const isBlank = shown.some(({ kind, value }) => kind === null && !value);
  return isBlank && !shown.some(({ dataBacked }) => dataBacked)
    ? `The label shows none of its columns: ${design.dataImport.header.join(', ')}.`
    : null;
};
