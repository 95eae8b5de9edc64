import { setBatchPath } from '../../actions/data/dataImport';
import { noteOfWindow, noteStanding } from '../../actions/document/notes';
import { type FolderEntry, listFolder } from '../../desktop/window/files';
import { isImportable } from '../../import/importable';
import { baseName, joinPath } from '../../lib/paths';
import { wait } from '../../lib/promises';
import { repeat } from '../../lib/repeat';
import { ellipsisLength } from '../../lib/texts';
import { request } from '../../messages/window/messages';
import { isLoading } from '../../model/busy';
import type { OrderFile, OrderToGoOn } from '../../model/orders';
import type { AppStateRecord } from '../../model/records';
import type { Store } from '../../model/store';
import { BatchFiles } from './batchFiles';
import { designPrinterListed, notePrinterOfOrders } from './missingPrinter';
import { type GoOn, printOrder, tellDoubt, tellOrder } from './orderPrint';
import type { RendererCommander } from './RendererCommander';

const LOOK_MS = 500;

const PATIENCE_MS = 5000;

/** Until this window asks again whether another computer still has an order. */
const ELSEWHERE_MS = 1500;

/** The folder as the design names it, and what of it is still to be printed. */
interface Folder {
  readonly path: string;
  /** Whether the user has chosen it in this window; otherwise it came with the design. */
  readonly isChosen: boolean;
  /** Null until what lay in it is known. The folder may come later than the design. */
  files: BatchFiles | null;
  orders: readonly (OrderFile | OrderToGoOn)[];
  /** Aborted when none of the orders lies there any more: another computer has printed them. */
  waiting: AbortController;
}

/** Prints every data file that is put into the design's batch folder, and then removes it. */
export const followBatchFolder = (store: Store, commander: RendererCommander): void => {
  let batchPath: string | null = null;
  let folder: Folder | null = null;
  let isPrinting = false;

  /** Before the orders that have come since. */
  const goOn: GoOn = (order) => {
    if (folder && joinPath(folder.path, baseName(order.path)) === order.path)
      folder.orders = [order, ...folder.orders];
    else tellOrder(order, 'This design no longer prints the files of that folder');
  };

  /** One order after another, in the order in which they came. */
  const printAll = async (from: Folder): Promise<void> => {
    isPrinting = true;
    let isElsewhere = false;
    for (const order of from.orders) {
      if (folder !== from) break;
      if (!(await designPrinterListed(store, from.waiting.signal))) break;
      const isSettled = await printOrder(store, commander, order, goOn).catch((error: Error) => {
        tellOrder(order, error.message);
        return true;
      });
      if (isSettled) from.orders = from.orders.filter((one) => one !== order);
      else isElsewhere = true;
    }
    if (isElsewhere) await wait(ELSEWHERE_MS);
    isPrinting = false;
  };

  /** Answers whether the folder is this design's, and not that of the one which it is a copy of. */
  const take = async ({ path }: Folder): Promise<boolean> => {
    const isOwn = await request('takeOrderFolder', path);
    if (!isOwn) store.dispatch(setBatchPath(null));
    return isOwn;
  };

  const changeFolder = async ({ dataImport, saved }: AppStateRecord): Promise<void> => {
    if (folder) await request('takeOrderFolder', null);
    folder?.waiting.abort();
    folder = null;
    // Asked again where the folder doesn't answer.
    batchPath = null;
    const path = dataImport.batchPath;
    // The folder may have come with a stranger's design.
    const isAllowed = path !== null && (await request('allowOutput', { batch: path }));
    batchPath = path;
    const isChosen = path !== saved?.dataImport.batchPath;
    if (isAllowed) folder = { path, isChosen, files: null, orders: [], waiting: new AbortController() };
  };

  const look = async (): Promise<void> => {
    const state = store.getState();
    if (isLoading(state)) return;
    if (state.dataImport.batchPath !== batchPath) await changeFolder(state);
    if (!folder) return;
    notePrinterOfOrders(state);
    if (!folder.files && !(await take(folder))) return;
    const entries = await listFolder(folder.path);
    if (!folder.files) {
      const before = await filesBefore(ordersIn(folder.path, entries), folder.isChosen, goOn);
      folder.orders = before.orders;
      folder.files = new BatchFiles((name) => before.own.has(joinPath(batchPath!, name)));
    }
    const taken = folder.files.takeNew(entries, performance.now());
    for (const { name } of taken)
      if (!isImportable(name)) console.warn(`fsWatcherBatch unsupported file type ${name}`);
    const names = new Set(entries.map(({ name }) => joinPath(folder!.path, name)));
    const orders = [...folder.orders, ...ordersIn(folder.path, taken)];
    folder.orders = orders.filter((order) => names.has(order.path) || 'labelsOut' in order);
    for (const order of orders)
      if (!folder.orders.includes(order)) folder.files.giveBack(baseName(order.path));
    if (folder.orders.length === 0) {
      folder.waiting.abort();
      folder.waiting = new AbortController();
    } else if (!isPrinting && (await take(folder))) void printAll(folder);
  };
  const tell = toldWhileItLasts();
  repeat('followBatchFolder', LOOK_MS, () =>
    look().then(
      () => tell(null),
      (error: Error) => {
        tell(error.message);
        throw error;
      },
    ),
  );
};

/** A folder on the network comes back by itself after a moment; one that doesn't is told until it does. */
const toldWhileItLasts = () => {
  let since: number | null = null;
  return (fault: string | null): void => {
    since = fault === null ? null : (since ?? performance.now());
    const isLasting = since !== null && performance.now() - since > PATIENCE_MS;
    noteStanding('batch folder', isLasting ? `Nothing prints from the batch folder for now: ${fault}` : '');
  };
};

const ordersIn = (folder: string, entries: readonly FolderEntry[]): OrderFile[] =>
  entries
    .filter(({ name, kind }) => kind === 'file' && isImportable(name))
    .map(({ name, size, mtimeMs, ctimeMs }) => ({ path: joinPath(folder, name), size, mtimeMs, ctimeMs }));

/**
 * Gives the orders that another system has announced while the design was closed, and the paths of the user's own files.
 * What else came then, as after a power failure, doesn't print: somebody has to know.
 */
const filesBefore = async (files: readonly OrderFile[], isChosen: boolean, goOn: GoOn) => {
  const pasts = await request('pastOfOrders', files);
  const of = (past: (typeof pasts)[number]) => files.filter((_, index) => pasts[index] === past);
  // First, as this is answered once.
  for (const order of of('in doubt')) await tellDoubt(order, goOn);
  for (const order of of('stopped')) await tellDoubt(order, goOn, 'Not all of it has printed');
  for (const order of of('printed')) await request('removeOrder', order);
  const found = of('new');
  const own = [...of('kept'), ...(isChosen ? found : [])];
  if (found.length > 0) {
    const [count, stays, prints] =
      found.length === 1
        ? ['1 data file was', 'It stays there', 'It prints']
        : [`${found.length} data files were`, 'They stay there', 'They print'];
    const rest = isChosen ? `${stays}, and nothing of it prints` : `${prints} when put there anew`;
    const note = `${count} in the batch folder already. ${rest}.`;
    const print = () => {
      for (const order of found.toSorted((a, b) => b.mtimeMs - a.mtimeMs)) goOn({ ...order, labelsOut: 0 });
    };
    noteOfWindow(note, isChosen ? undefined : new Map([['Print from Label 1', print]]));
    // Nobody may sit there.
    const names = found.map(({ path }) => baseName(path)).join(', ');
    console.warn(`fsWatcherBatch ${note} ${ellipsisLength(names, 1000)}`);
    if (isChosen)
      await request('keepOwnFiles', found).catch((error: Error) =>
        console.error(`fsWatcherBatch keepOwnFiles: ${error.message}`),
      );
  }
  return {
    orders: of('announced').sort((a, b) => a.mtimeMs - b.mtimeMs),
    own: new Set(own.map(({ path }) => path)),
  };
};
