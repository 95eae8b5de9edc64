import { baseName } from '../../lib/paths';
import { type TakenNumbers, takenNumbers, type WantedNumbers } from '../../model/takenNumbers';
import type { ReachedNumber, ReachedNumbers } from './numbersFile';

// Whoever types a number begins its series anew, for the file in whose window he does it. All others go on where they count:
// that is noted for each file that prints. The latest beginning that a file has seen is the one that counts.

export interface CountedFile {
  /** Null for a design that was never saved. */
  readonly path: string | null;
  /** The same under another name. */
  readonly id: string | null;
  /** When it was copied, in milliseconds. */
  readonly madeAt: bigint;
  /** Where it lay when it was saved, for one that was just opened: a copy goes on with its original. */
  readonly savedAs: string | null;
}

/** What is known: by all computers that share the folder, and by this one. */
export interface Known {
  readonly shared: ReachedNumbers;
  readonly own: ReachedNumbers;
}

export interface Decided extends Readonly<Record<keyof Known, readonly ReachedNumber[]>> {
  readonly answer: readonly TakenNumbers[];
}

/** Decides for one counter after the other; two may count in one series. */
export const taken = (
  wanted: readonly WantedNumbers[],
  file: CountedFile,
  { shared, own }: Known,
  now: bigint,
): Decided => {
  const numbers = new Map<string, bigint>();
  /** By series, where the file counts. */
  const begun = new Map<string, bigint>();
  const answer = wanted.map((one) => {
    const { series, typed, returnsTo } = one;
    // Designs in other folders have beginnings of their own.
    const isShared = shared.has(series) || shared.has(latestKey(series));
    const here = [numbers, isShared ? shared : own];
    const everywhere = [numbers, shared, own];

    const ofAll = beginningOfAll(series, here);
    const noted = notedFor(file, series, { shared, own });
    const before = followed(series, max([ofAll, readBeginning(one.begun), ...noted]), here);
    const source = returnsTo === undefined ? before : followed(series, readBeginning(returnsTo), here);
    const isNew = typed !== null || source < before;
    const beginning = isNew ? newBeginning(now, furthest(latestKey(series), everywhere)) : source;

    const reached = furthest(nameOf(series, source), everywhere);
    // What the window knows may be from before.
    const isKnown = beginning > 0n && reached !== undefined && returnsTo === undefined;
    const next = isKnown ? String(reached) : one.next;
    const result = takenNumbers({ ...one, series: nameOf(series, beginning), next }, reached);

    begun.set(series, beginning);
    if (isNew) numbers.set(latestKey(series), beginning);
    if (isNew && ofAll > 0n) numbers.set(keyOf(series, ALL), ofAll);
    if (isNew && file.id) numbers.set(keyOf(series, file.id), beginning);
    // Files that still count there go on together with this one.
    if (isNew && typed === null) numbers.set(followerKey(series, source), beginning);
    numbers.set(result.series, BigInt(result.next));
    return beginning > 0n ? { ...result, begun: String(beginning) } : result;
  });
  const listFor = (name: string | null): readonly ReachedNumber[] =>
    [
      ...(name === null ? [] : [...begun].map(([series, next]) => [keyOf(series, name), next] as const)),
      ...numbers,
    ].map(([series, next]) => ({ series, next }));
  return { answer, shared: listFor(file.path && baseName(file.path)), own: listFor(file.path) };
};

/** Earlier versions began with 1 and counted on from the latest one. Their beginnings hold for all files of the folder. */
const UNIT = 1_000_000n;
const isOfOneFile = (beginning: bigint): boolean => beginning % UNIT === 0n;

/** As a design's file has it. */
const readBeginning = (text: string | undefined): bigint => (/^\d+$/.test(text ?? '') ? BigInt(text!) : 0n);

const newBeginning = (now: bigint, latest = 0n): bigint => max([now * UNIT, (latest / UNIT + 1n) * UNIT]);

const ALL = '*';
const nameOf = (series: string, beginning: bigint): string => (beginning ? `${series} ${beginning}` : series);
const latestKey = (series: string): string => `begun ${series}`;
const keyOf = (series: string, file: string): string => `begun ${series} in ${file}`;
const followerKey = (series: string, beginning: bigint): string => `after ${nameOf(series, beginning)}`;

const beginningOfAll = (series: string, known: readonly ReachedNumbers[]): bigint => {
  const latest = furthest(latestKey(series), known) ?? 0n;
  return isOfOneFile(latest) ? (furthest(keyOf(series, ALL), known) ?? 0n) : latest;
};

const followed = (series: string, beginning: bigint, known: readonly ReachedNumbers[]): bigint => {
  const next = furthest(followerKey(series, beginning), known);
  return next === undefined ? beginning : followed(series, next, known);
};

/** The beginnings that are noted for the file; for a copy without any, those that its original had when it was made. */
const notedFor = (
  { path, id, madeAt, savedAs }: CountedFile,
  series: string,
  { shared, own }: Known,
): readonly bigint[] => {
  const noted = (name: string | null) =>
    name === null
      ? []
      : [shared.get(keyOf(series, baseName(name))) ?? [], own.get(keyOf(series, name)) ?? []].flat();
  const ofFile = [path, id].flatMap(noted);
  return ofFile.length > 0 ? ofFile : noted(savedAs).filter((beginning) => beginning < madeAt * UNIT);
};

const sorted = (numbers: readonly bigint[]): readonly bigint[] =>
  numbers.toSorted((a, b) => (a < b ? -1 : 1));
const max = (numbers: readonly bigint[]): bigint => sorted(numbers).at(-1)!;

/** How far a series has come. */
const furthest = (series: string, known: readonly ReachedNumbers[]): bigint | undefined => {
  const all = sorted(known.flatMap((reached) => reached.get(series) ?? []));
  return series.startsWith('-') ? all[0] : all.at(-1);
};
