import { randomUUID } from 'node:crypto';
import { readdir, rm, stat } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { isAlive } from '../../desktop/main/processes';
import { reach } from '../../desktop/main/reach';
import { thisComputer } from '../../desktop/main/replaceFile';
import { forgetOldest } from '../../lib/forgetOldest';
import { handle } from '../../messages/main/registry';
import {
  type OrderClaim,
  type OrderFile,
  type OrderPast,
  type PrintedRows,
  SHARED_ORDERS,
} from '../../model/orders';
import { outcomeOfOrder } from '../../remote/main/cutOff';
import { announcedFiles } from '../../remote/main/integrations/announcements';
import { requestCallbacks } from '../../remote/main/requestCallbacks';
import type { MainContext } from './mainContext';
import { changeOrdersFile, type KnownOrders, type OrderLine, readOrdersFile } from './ordersFile';
import { whileFolderAnswers } from './sharedFile';

/**
 * How long a program on another computer may keep an order of which nothing prints yet. Whoever only hung finds that it
 * was taken over before its labels go to the printer.
 */
const LOST_MS = 30_000;

const thisProgram = `${thisComputer} ${process.pid} ${randomUUID()}`;

/** Gives each order of a batch folder to one window of one computer. */
export const registerOrders = ({ windowManager }: MainContext): void => {
  const designOf = async (window: string): Promise<string> => {
    const found = await windowManager.windowOf(window);
    return nameOf(found?.file ?? found?.name ?? '');
  };
  /** Since when a line of another computer is the last one of its order. */
  const seen = new Map<string, number>();

  const hasEnded = (line: OrderLine, asker: string) => hasOwnerEnded(windowManager, line, asker);
  const isGivenUp = async (line: OrderLine, asker: string): Promise<boolean> => {
    const ended = await hasEnded(line, asker);
    if (ended !== null) return ended;
    const since = seen.get(line.id) ?? performance.now();
    seen.set(line.id, since);
    forgetOldest(seen);
    return performance.now() - since > LOST_MS;
  };

  handle('claimOrder', async (order, window) => {
    const design = await designOf(window);
    const key = keyOf(order, design);
    const id = randomUUID();
    return inFolder(order.path, (path) =>
      changeOrdersFile(path, async (known) => {
        const file = await fileOf(order);
        if (!file) return { answer: nothingLeft };
        // The folder may have gone from one design to another in this moment.
        const ofOtherDesigns = [...known.values()].filter(
          (line) => isOfFile(line, order) && line.order !== key && order.ctimeMs <= line.changed,
        );
        for (const line of ofOtherDesigns) {
          if (line.state !== 'taken') return { answer: nothingLeft };
          if (!(await isGivenUp(line, window))) return { answer: elsewhere };
        }
        const last = known.get(key);
        /** The same file before more was written into it. */
        const versions = [...known.values()].filter(
          (line) => line.order !== key && line.file === file && isOfDesign(line, order, design),
        );
        const labelsOut = 'labelsOut' in order ? order.labelsOut : undefined;
        const goesOn = labelsOut !== undefined && last?.state === 'stopped';
        const claim: OrderClaim = { ...nothingLeft, claim: id, printed: printedRows(versions, order) };
        // Whoever loses the lock runs again, and finds what it has written.
        const own = [last, ...versions].find((line) => line?.id === id);
        if (own) return { answer: own.state === 'taken' ? claim : inDoubt };
        const isAnew = last && last.state !== 'taken' && (goesOn || order.ctimeMs > last.changed);
        if (last && !isAnew && !isUnderWay(last)) return { answer: nothingLeft };
        for (const line of (last && !isAnew ? [last] : versions).filter(isUnderWay)) {
          if (line.state === 'taken' && (await isGivenUp(line, window))) continue;
          if (line.state === 'taken' || !(await hasEnded(line, window))) return { answer: elsewhere };
          return { lines: [{ ...line, id, after: line.id, state: 'stopped' }], answer: inDoubt };
        }
        const line: OrderLine = {
          id,
          after: last?.id ?? null,
          order: key,
          state: 'taken',
          by: ownerOf(window),
          changed: order.ctimeMs,
          file,
          rows: null,
          labelsOut,
        };
        return { lines: [line], answer: claim };
      }),
    );
  });

  handle('noteOrder', async ({ order, claim, ...noted }, window) => {
    const { requestRef } = noted;
    const key = keyOf(order, await designOf(window));
    const id = randomUUID();
    const command =
      requestRef && requestCallbacks.begin({ requestRef, design: null, sender: 'order', window });
    const noting = inFolder(order.path, (path) =>
      changeOrdersFile(path, async (known) => {
        const last = known.get(key);
        if (last?.id === id) return { answer: id };
        if (last?.id !== claim) return { answer: null };
        const changed = Math.max(last.changed, (await stat(order.path).catch(() => null))?.ctimeMs ?? 0);
        return {
          lines: [{ ...last, rows: null, ...noted, id, after: claim, changed }],
          answer: id,
        };
      }),
    );
    // Without the folder's word nothing of it prints.
    if (command && !(await noting.catch(() => null))) command.callback({});
    return noting;
  });

  handle('orderEnded', async (id) => {
    const command = requestCallbacks.get(id);
    if (!command) return 'The print was cancelled in Tavrel.';
    const answer = await command.ended;
    return 'error' in answer ? answer.error.message : null;
  });

  handle('outcomeOfOrder', async (order, window) => {
    const design = await designOf(window);
    const known = await inFolder(order.path, readOrdersFile);
    const line = [...known.values()].findLast((one) => one.requestRef && isOfDesign(one, order, design));
    return outcomeOfOrder(line?.requestRef, line?.labelsOut);
  });

  handle('removeOrder', (order) =>
    inFolder(order.path, (path) =>
      changeOrdersFile(path, async (known) => {
        const lines = [...known.values()];
        // Another design may print it, too, and another file may have come under its name.
        const isWanted = lines.some((line) => isOfFile(line, order) && line.state !== 'printed');
        if (!isWanted && (await fileOf(order))) await rm(order.path, { force: true });
        const names = new Set((await readdir(dirname(order.path))).map(nameOf));
        const gone = lines.filter((line) => !names.has(nameOf(line.order.split('/')[0]!)));
        return {
          lines: gone.map((line) => ({ ...line, id: randomUUID(), after: line.id, state: null })),
          answer: undefined,
        };
      }),
    ),
  );

  handle('keepOwnFiles', async (files, window) => {
    const design = await designOf(window);
    await inFolder(files[0]!.path, (path) =>
      changeOrdersFile(path, async (known) => ({
        lines: files.map((file) => {
          const order = keyOf(file, design);
          const after = known.get(order)?.id ?? null;
          const none = { by: '', file: '', rows: null };
          return { ...none, id: randomUUID(), after, order, state: 'kept', changed: file.ctimeMs };
        }),
        answer: undefined,
      })),
    );
  });

  handle('pastOfOrders', async (orders, window) => {
    if (orders.length === 0) return [];
    const design = await designOf(window);
    const announced = announcedFiles(dirname(orders[0]!.path));
    /** The order, or an earlier version of it, in the middle of which a program has ended. */
    const brokenOff = async (order: OrderFile, known: KnownOrders): Promise<OrderLine | undefined> => {
      for (const line of known.values())
        if (line.state === 'printing' && isOfDesign(line, order, design) && (await hasEnded(line, window)))
          return line;
      return undefined;
    };
    const pastOf = async (order: OrderFile, known: KnownOrders): Promise<OrderPast> => {
      if (await brokenOff(order, known)) return 'in doubt';
      const last = known.get(keyOf(order, design));
      if (last && order.ctimeMs <= last.changed) {
        if (last.state === 'printed') return 'printed';
        if (last.state === 'stopped' && last.requestRef) return 'stopped';
        if (isUnderWay(last) && !(await hasEnded(last, window))) return 'elsewhere';
      }
      // Nothing of it has printed when its turn had only just come.
      const isUntouched = !last || last.state === 'taken';
      if (isUntouched && announced.includes(basename(order.path))) return 'announced';
      return [...known.values()].some((line) => isKept(line, order)) ? 'kept' : 'new';
    };
    return inFolder(orders[0]!.path, async (path) => {
      const all = (known: KnownOrders) => Promise.all(orders.map((order) => pastOf(order, known)));
      const pasts = await all(await readOrdersFile(path));
      if (!pasts.includes('in doubt')) return pasts;
      // Whoever has read it may put the file there anew.
      return changeOrdersFile(path, async (known) => {
        const broken = await Promise.all(orders.map((order) => brokenOff(order, known)));
        const lines = broken.filter((line) => line !== undefined);
        return {
          lines: lines.map((line) => ({ ...line, id: randomUUID(), after: line.id, state: 'stopped' })),
          answer: await all(known),
        };
      });
    });
  });
};

/** Which program, and which of its windows. */
const ownerOf = (window: string): string => `${thisProgram} ${window}`;

/** Whether whoever wrote the line has ended; null when nobody can know that from here. */
const hasOwnerEnded = async (
  windowManager: MainContext['windowManager'],
  { by }: OrderLine,
  asker: string,
): Promise<boolean | null> => {
  const [computer, pid, , window] = by.split(' ');
  if (computer !== thisComputer) return null;
  if (!by.startsWith(thisProgram)) return Number(pid) === process.pid || !isAlive(Number(pid));
  // A window has one order at a time: it asks again when its page was lost.
  return window === asker || !(await windowManager.windowOf(window!));
};

/** It has printed, or is another file by now. */
const nothingLeft: OrderClaim = { claim: null, isElsewhere: false, isInDoubt: false, printed: null };
const elsewhere: OrderClaim = { ...nothingLeft, isElsewhere: true };
const inDoubt: OrderClaim = { ...nothingLeft, isInDoubt: true };

const isUnderWay = ({ state }: OrderLine): boolean => state === 'taken' || state === 'printing';

/** A Mac may give the letters and accents of the same name one by one. */
const nameOf = (path: string): string => basename(path).normalize();

const nameAndTime = ({ path, size, mtimeMs }: OrderFile): string =>
  `${nameOf(path)}/${Math.floor(mtimeMs)}/${size}`;

/** Each computer may see the folder under another path. */
const keyOf = (order: OrderFile, design: string): string => `${nameAndTime(order)}/${design}`;

/** The user's own file stays his when he saves it again. */
const isKept = ({ order, state }: OrderLine, { path }: OrderFile): boolean =>
  state === 'kept' && order.startsWith(`${nameOf(path)}/`);

const isOfFile = ({ order }: OrderLine, file: OrderFile): boolean =>
  order.startsWith(`${nameAndTime(file)}/`);

const isOfDesign = ({ order }: OrderLine, { path }: OrderFile, design: string): boolean =>
  order.startsWith(`${nameOf(path)}/`) && order.endsWith(`/${design}`);

/** Which file it is; null when it isn't the one that the window has seen. */
const fileOf = async ({ path, size, mtimeMs }: OrderFile): Promise<string | null> => {
  const found = await stat(path).catch((error: NodeJS.ErrnoException) => {
    if (error.code === 'ENOENT') return null;
    throw error;
  });
  return found?.size === size && found.mtimeMs === mtimeMs ? String(found.ino) : null;
};

/** What came out of a file into which another program has written more since. */
const printedRows = (versions: readonly OrderLine[], { size }: OrderFile): PrintedRows | null => {
  const shorter = versions.filter(({ order }) => Number(order.split('/')[2]) < size);
  const printed = shorter.flatMap(({ state, rows }) => (state === 'printed' && rows ? [rows] : []));
  return printed.sort((a, b) => b.count - a.count)[0] ?? null;
};

const inFolder = <T>(order: string, work: (path: string) => Promise<T>): Promise<T> => {
  const path = join(dirname(order), SHARED_ORDERS);
  const loss = 'It can not be kept who prints the orders in this folder.';
  return whileFolderAnswers(path, () => reach(path, () => work(path)), loss);
};
