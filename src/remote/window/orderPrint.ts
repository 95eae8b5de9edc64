import { importFailure, tellFailureAside } from '../../actions/data/importFailure';
import { importOrder } from '../../actions/data/imports';
import { showOwnRows } from '../../actions/data/ownRows';
import { importFileDialog } from '../../actions/data/userImports';
import { refuseDamagedDesign } from '../../actions/document/designDamage';
import { takeNewerFile } from '../../actions/document/newerFile';
import { noteOfWindow } from '../../actions/document/openingNotes';
import { baseName } from '../../lib/paths';
import { wait } from '../../lib/promises';
import { valueHash } from '../../lib/valueHash';
import { request } from '../../messages/window/messages';
import { isBusy } from '../../model/busy';
import {
  DATA_VIEW_DATA,
  PRINTER_COPIES,
  PRINTER_SETS,
  SHEET_PRINT_SKIP,
  UI_TAB_DATA,
} from '../../model/constants';
import type { Note } from '../../model/openFile';
import type { OrderAmounts, OrderFile, OrderState, OrderToGoOn, PrintedRows } from '../../model/orders';
import type { AppStateRecord, ImportRecord } from '../../model/records';
import type { Store } from '../../model/store';
import { printCopy } from '../../printjobs/PrintQueueActions';
import { jobsPrinted } from './jobsPrinted';
import { missingPrinter, printerOfOrders } from './missingPrinter';
import { columnsFault } from './orderColumns';
import type { RendererCommander } from './RendererCommander';

const LOOK_MS = 500;
const TABLE_MS = 30_000;

/** How long a printed file stays, for the eyes of whoever put it there. */
const BatchWatchDeleteDelayMs = 3000;

/** Labels that are drawn, and may still wait for their printer. */
interface Drawn {
  readonly claim: string;
  readonly rows: PrintedRows;
  readonly hasPrinted: Promise<boolean>;
}

/** Prints what is left of an order. */
export type GoOn = (order: OrderToGoOn) => void;

/**
 * Prints an order that nobody else has. Resolves when its labels came out or somebody was told why not, and answers false
 * when another computer has it, and may still give it up.
 */
export const printOrder = async (
  store: Store,
  commander: RendererCommander,
  order: OrderFile | OrderToGoOn,
  goOn: GoOn,
): Promise<boolean> => {
  let drawn: Drawn | null = null;
  let isElsewhere = false;
  await tableClosed(store);
  // Other programs' labels for other printers go on while these wait for paper.
  await commander.enqueue(async () => {
    const answer = await drawOrder(store, order, goOn);
    if (answer === 'elsewhere') isElsewhere = true;
    else drawn = answer;
  });
  if (drawn) await settle(order, drawn);
  return !isElsewhere;
};

const settle = async (order: OrderFile, { claim, rows, hasPrinted }: Drawn): Promise<void> => {
  const isPrinted = await hasPrinted;
  if (!isPrinted) tellOrder(order, 'Its labels were cancelled. The file stays in the batch folder');
  // The next order begins when this one is known as printed: it would come twice after a power failure.
  await note(order, claim, isPrinted ? 'printed' : 'stopped', rows);
  if (isPrinted)
    setTimeout(
      () =>
        request('removeOrder', order).catch((error: Error) =>
          tellOrder(order, `It has printed, and can not be removed. ${error.message}`),
        ),
      BatchWatchDeleteDelayMs,
    );
};

const drawOrder = async (
  store: Store,
  order: OrderFile | OrderToGoOn,
  goOn: GoOn,
): Promise<Drawn | 'elsewhere' | null> => {
  const { dispatch, getState } = store;
  let claim: string | null = null;
  try {
    await idle(store);
    const answer = await request('claimOrder', order);
    if (answer.isInDoubt) await tellDoubt(order, goOn);
    claim = answer.claim;
    const labelsOut = 'labelsOut' in order ? order.labelsOut : 0;
    if (claim === null) {
      if (answer.isElsewhere) return 'elsewhere';
      if ('labelsOut' in order) tellOrder(order, 'It was changed, removed or printed meanwhile');
      return null;
    }
    await dispatch(takeNewerFile());
    refuseDamagedDesign(getState());
    const printer = printerOfOrders(getState());
    if (!printer) throw new Error(missingPrinter(getState()));
    await dispatch(importOrder(order.path, optionsOf(getState()), { isAutomatic: true, check }));
    const { data } = getState().dataImport;
    const rows = { count: data.length, hash: valueHash(data) };
    const first = 1 + rowsBefore(answer.printed, data);
    const requestRef = `batch-${crypto.randomUUID()}`;
    // Whoever has taken the order over meanwhile prints it.
    const wanted = answer.amounts ?? amounts(getState());
    claim = await request('noteOrder', { order, claim, state: 'printing', requestRef, amounts: wanted });
    if (claim === null) return 'elsewhere';
    if (first > data.length) return { claim, rows, hasPrinted: Promise.resolve(true) };
    const count = await dispatch(
      printCopy({
        ...wanted,
        // The sheet with empty places has come out.
        ...(labelsOut > 0 && { skip: 0 }),
        rows: first > 1 ? `${first}-${data.length}` : 'ALL',
        labelsOut,
        requestContext: { requestRef, printer, asker: 'order' },
        throwErrors: true,
      }),
    );
    return { claim, rows, hasPrinted: count === 0 ? Promise.resolve(true) : jobsPrinted(store, requestRef) };
  } catch (error) {
    void tellFailureAside(error as Error, () => dispatch(importFileDialog()));
    tellOrder(order, reasonOf(error as Error));
    if (claim !== null) await note(order, claim, 'stopped');
    return null;
  } finally {
    // Whoever chooses rows or types there goes on with his own. The order is printed all the same.
    if (isAtForm(getState()) || isAtTable(getState()))
      await dispatch(showOwnRows()).catch((error: Error) => console.error(`showOwnRows: ${error.message}`));
  }
};

/** Rows are being chosen or typed in. */
const isAtTable = ({ dataImport }: AppStateRecord): boolean => dataImport.selecting || dataImport.editing;

const isAtForm = ({ ui }: AppStateRecord): boolean =>
  ui.tabIndex === UI_TAB_DATA && ui.dataTabIndex !== DATA_VIEW_DATA;

const reasonOf = (error: Error): string => importFailure(error)?.text ?? error.message;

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
  const outcome = await request('outcomeOfOrder', order).catch(() => null);
  const labels = outcome?.text ?? 'Please check which labels came out';
  const actions = outcome?.labelsOut.map(
    (labelsOut) => [`Print from Label ${labelsOut + 1}`, () => goOn({ ...order, labelsOut })] as const,
  );
  tellOrder(
    order,
    `${reason}. ${labels}. All of it prints again when the file is put there anew`,
    new Map(actions),
  );
};

const note = async (order: OrderFile, claim: string, state: OrderState, rows?: PrintedRows) => {
  try {
    await request('noteOrder', { order, claim, state, ...(rows && { rows }) });
  } catch (error) {
    tellOrder(order, (error as Error).message);
  }
};

const check = (header: readonly string[], design: AppStateRecord): void => {
  const fault = columnsFault(header, design);
  if (fault) throw new Error(fault);
};

/** Another workbook has sheets of its own: the one at the chosen place counts, whatever its name. */
const optionsOf = ({ dataImport }: AppStateRecord) => {
  const { dataSource } = dataImport.own?.rows ?? dataImport;
  const { indexNames: _, ...config } = dataSource?.config ?? {};
  return config;
};

/** As the design was saved: what somebody has typed into the Print tab since was meant for his own labels. */
const amounts = ({ saved, labelConfig }: AppStateRecord): OrderAmounts => {
  const { printerConfig } = saved?.labelConfig ?? labelConfig;
  return {
    copies: printerConfig[PRINTER_COPIES] || 1,
    sets: printerConfig[PRINTER_SETS] || 1,
    skip: printerConfig[SHEET_PRINT_SKIP] ?? 0,
  };
};

/** Since when orders find a table of rows open. */
let openSince: number | null = null;

/** What is typed into the table would stand in the order's. One that was left open keeps no order from printing. */
const tableClosed = async ({ getState }: Store): Promise<void> => {
  for (;;) {
    openSince = isAtTable(getState()) ? (openSince ?? performance.now()) : null;
    if (openSince === null || performance.now() - openSince > TABLE_MS) return;
    await wait(LOOK_MS);
  }
};

/** The user may be printing or working: the file waits for its turn. */
const idle = async ({ getState }: Store): Promise<void> => {
  const isInUse = () => isBusy(getState()) || getState().printQueue.spoolingProgress !== null;
  while (isInUse()) await wait(LOOK_MS);
};
