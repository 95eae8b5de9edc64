import { rm } from 'node:fs/promises';
import { replaceFile } from '../../desktop/main/replaceFile';
import { whileLocked } from '../../desktop/main/sharedLock';
import type { OrderState, PrintedRows } from '../../model/orders';
import { addLines, textOf } from './sharedFile';

// Who has which order of a folder, and how far it is. Lines are only added, and each one names the line that it follows:
// one that comes late, from a computer that hung, changes nothing.

export interface OrderLine {
  readonly id: string;
  /** The id of the line in whose place it stands; null for an order's first one. */
  readonly after: string | null;
  /** The file's name, time and size, and which design prints it. */
  readonly order: string;
  /** Null once the file is gone. */
  readonly state: OrderState | null;
  /** Which program, and which of its windows. */
  readonly by: string;
  /** When anything of the file was changed; it is a new order when it is put there again later. */
  readonly changed: number;
  /** Which file it is, also after more was written into it. */
  readonly file: string;
  readonly rows: PrintedRows | null;
  /** How many of its labels had come out when somebody let it go on. */
  readonly labelsOut?: number;
  /** The id of its print jobs. */
  readonly requestRef?: string;
}

/** By order, its last line. */
export type KnownOrders = ReadonlyMap<string, OrderLine>;

const LONGEST = 100_000;

export const readOrdersFile = async (path: string): Promise<KnownOrders> => known(await textOf(path));

/** Keeps the lines that `decide` gives before it resolves. Nobody else changes the file meanwhile. */
export const changeOrdersFile = <T>(
  path: string,
  decide: (known: KnownOrders) => Promise<{ readonly lines?: readonly OrderLine[]; readonly answer: T }>,
): Promise<T> =>
  whileLocked(`${path}.lock`, async () => {
    const text = await textOf(path);
    const { lines = [], answer } = await decide(known(text));
    if (lines.length === 0) return answer;
    const added = lines.map(textOfLine).join('');
    const isCutOff = text !== '' && !text.endsWith('\n');
    const left = [...known(`${text}\n${added}`).values()];
    if (left.length === 0) await rm(path, { force: true });
    else if (isCutOff || text.length > LONGEST)
      await replaceFile(path, left.map((line) => textOfLine({ ...line, after: null })).join(''));
    else await addLines(path, added);
    return answer;
  });

const textOfLine = (line: OrderLine): string => `${JSON.stringify(line)}\n`;

const known = (text: string): KnownOrders => {
  const orders = new Map<string, OrderLine>();
  for (const written of text.split('\n')) {
    const line = readLine(written);
    if (!line || (orders.get(line.order)?.id ?? null) !== line.after) continue;
    if (line.state) orders.set(line.order, line);
    else orders.delete(line.order);
  }
  return orders;
};

/** Null for what was cut off when a program was killed: it had not begun to print. */
const readLine = (text: string): OrderLine | null => {
  try {
    const line = JSON.parse(text);
    return typeof line.id === 'string' && typeof line.order === 'string' ? line : null;
  } catch {
    return null;
  }
};
