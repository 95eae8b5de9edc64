import { rename, stat } from 'node:fs/promises';
import { replaceFile } from '../../desktop/main/replaceFile';
import { whileLocked } from '../../desktop/main/sharedLock';
import { addLines, textOf } from './sharedFile';

// How far the serial numbers of designs have come: a line for each print. Lines are only added, so that one that comes late,
// from a computer that hung, takes nothing back.

/** By series, the next number that has never printed. */
export type ReachedNumbers = ReadonlyMap<string, bigint>;

export interface ReachedNumber {
  readonly series: string;
  readonly next: bigint;
  /** Goes back, for labels that no printer got, if nobody has taken a number since the series stood here. */
  readonly from?: bigint;
}

const LONGEST = 200_000;

export const readNumbersFile = async (path: string): Promise<ReachedNumbers> =>
  readLines(await textOf(path)).reached;

/** Keeps the numbers that `decide` gives before it resolves. Nobody else takes any of the file meanwhile. `now`: by the folder's clock. */
export const changeNumbersFile = <T>(
  path: string,
  decide: (
    reached: ReachedNumbers,
    now: bigint,
  ) => { readonly numbers: readonly ReachedNumber[]; readonly answer: T },
): Promise<T> => {
  const lock = `${path}.lock`;
  return whileLocked(lock, async () => {
    const text = await textOf(path);
    const { reached, isDamaged, isCutOff } = readLines(text);
    if (isDamaged) throw new Error(await keepDamaged(path, reached));
    const { mtimeMs } = await stat(lock, { bigint: true });
    const { numbers, answer } = decide(reached, mtimeMs);
    const isNew = (one: ReachedNumber) =>
      reachedAfter(reached.get(one.series), one) !== reached.get(one.series);
    const lines = linesOf(numbers.filter(isNew));
    if (lines === '') return answer;
    if (isCutOff || text.length > LONGEST) await replaceFile(path, linesOf(asList(reached)) + lines);
    else await addLines(path, lines);
    return answer;
  });
};

const asList = (reached: ReachedNumbers): ReachedNumber[] =>
  [...reached].map(([series, next]) => ({ series, next }));

const linesOf = (numbers: readonly ReachedNumber[]): string =>
  numbers
    .map(({ series, next, from }) =>
      JSON.stringify([series, String(next), ...(from === undefined ? [] : [String(from)])]),
    )
    .map((line) => `${line}\n`)
    .join('');

const readLines = (text: string) => {
  const reached = new Map<string, bigint>();
  const lines = text.split('\n');
  // Who was killed while he wrote it has printed nothing yet.
  const isCutOff = lines.pop() !== '';
  let isDamaged = false;
  for (const line of lines)
    try {
      const number = readLine(line);
      reached.set(number.series, reachedAfter(reached.get(number.series), number));
    } catch {
      isDamaged = true;
    }
  return { reached, isDamaged, isCutOff };
};

const readLine = (line: string): ReachedNumber => {
  const [series, next, from] = JSON.parse(line);
  if (typeof series !== 'string' || !/^-?\d+$/.test(next)) throw new Error('no number');
  return { series, next: BigInt(next), ...(from !== undefined && { from: BigInt(from) }) };
};

/** How far a series has come once that line is added. */
export const reachedAfter = (reached: bigint | undefined, { series, next, from }: ReachedNumber): bigint => {
  if (reached === undefined || reached === from) return next;
  if (from !== undefined) return reached;
  return (series.startsWith('-') ? next < reached : next > reached) ? next : reached;
};

/** Answers what the user must know. */
const keepDamaged = async (path: string, reached: ReachedNumbers): Promise<string> => {
  const aside = `${path}.damaged-${Date.now()}`;
  await rename(path, aside);
  if (reached.size > 0) await replaceFile(path, linesOf(asList(reached)));
  return `The file of printed serial numbers was damaged. Please check the next number before you print again. The old file is kept: ${aside}`;
};
