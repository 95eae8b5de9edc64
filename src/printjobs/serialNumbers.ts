import { type CounterMove, moveCounters, typedNumber } from '../actions/variables/printedCounters';
import { forgetOldest } from '../lib/forgetOldest';
import { SerialQueue } from '../lib/serialQueue';
import type { Values } from '../lib/values';
import { request } from '../messages/window/messages';
import { layoutInFile } from '../model/designPrinter';
import { getOpenFile } from '../model/openFile';
import type { AppStateRecord, CanvasRecord, PrintJobRecord, VariableRecord } from '../model/records';
import {
  readSerialNumber,
  readStep,
  type SerialNumber,
  seriesOf,
  writeSerialNumber,
} from '../model/serialNumbers';
import type { AppThunk, Store } from '../model/store';
import type { TakenNumbers, WantedNumbers } from '../model/takenNumbers';
import { CALC_AUTO_PAD_KEY, CALC_BEGUN_KEY, CALC_COUNTER_KEY, CALC_NEXT_KEY } from '../model/variableKinds';
import { countersOf, givenValue, isCounted, settingsOf, stepOf } from './counters';
import { type LabelOfPrint, NotPrintable } from './plan';
import { askers, type Print } from './print';
import { followLabels } from './queue';

// Each number prints once. A print takes its numbers before the first label is drawn, from all computers that print the
// design, and gives back those that no printer got, if nobody has counted on since.

/** One counter of a print. */
interface Counting {
  readonly counter: string;
  readonly wanted: WantedNumbers;
  /** How its numbers are written. */
  readonly written: SerialNumber;
  readonly length: number;
  /** What the design said before. */
  readonly value: unknown;
}

export interface PrintNumbers {
  /** The design with the numbers of its first label. */
  readonly design: CanvasRecord;
  /** By counter, the number that it has given to this label. */
  readonly newOn: (design: CanvasRecord, label: LabelOfPrint) => Values;
  /** Lets the design's counters go on behind the last label. */
  readonly end: (after: CanvasRecord) => AppThunk<Promise<void>>;
}

/** Where the counters stand is asked for one print after another. */
const turns = new SerialQueue();

/** Fails with what the user must know when the numbers could print twice. */
export const takeNumbers =
  (...given: Parameters<typeof takeNow>): AppThunk<Promise<PrintNumbers>> =>
  (dispatch) =>
    turns.add(() => dispatch(takeNow(...given)));

const takeNow =
  (print: Print, asked: CanvasRecord, labels: readonly LabelOfPrint[]): AppThunk<Promise<PrintNumbers>> =>
  async (dispatch, getState) => {
    const design = withCountersNow(asked, countersFor(print, getState()));
    const countings = countersOf(design).flatMap((variable) => counting(variable, labels) ?? []);
    for (const { counter } of countings) {
      lastTaken.delete(counter);
      free.delete(counter);
    }
    const wanted = countings.map((one) => one.wanted);
    const path = print.design.saved?.path ?? '';
    const taken =
      wanted.length === 0
        ? []
        : await request('takeNumbers', { design: path, wanted }).catch((error: Error) => {
            throw new NotPrintable(error.message);
          });
    // From now on a number that somebody has typed is one like any other: the next print goes on behind it.
    const typed = countings.flatMap(({ counter, value, wanted }, i) =>
      wanted.typed === null && wanted.returnsTo === undefined
        ? []
        : [[counter, { from: value, to: String(value), begun: taken[i]!.begun }]],
    );
    if (typed.length > 0) await dispatch(moveCounters(Object.fromEntries(typed)));
    const numbers = new Map(countings.map((one, i) => [one.counter, { ...one, taken: taken[i]! }]));
    const first = design.variables.map((variable) => {
      const one = numbers.get(variable.config[CALC_COUNTER_KEY]);
      return one ? { ...variable, value: written(one, BigInt(one.taken.first)) } : variable;
    });
    return {
      design: { ...design, variables: first },
      newOn: ({ variables }, label) =>
        Object.fromEntries(
          variables.flatMap((variable) => {
            const one = numbers.get(variable.config[CALC_COUNTER_KEY]);
            const number = one && readSerialNumber(variable.value)?.number;
            if (number === undefined || givenValue(variable, label.given) !== null) return [];
            return [[one!.counter, String(number)]];
          }),
        ),
      end: (after) => endCounting([...numbers.values()], after),
    };
  };

/** The counters of the design from which the print has been taken, as they are by now. */
const countersFor = (
  { asker }: Print,
  { saved, canvasRecord }: AppStateRecord,
): readonly VariableRecord[] => {
  if (!askers[asker].isUnattended || !saved) return canvasRecord.present.variables;
  return (getOpenFile().newer?.design ?? layoutInFile(saved)).canvasRecord.variables;
};

/** The design with counters that go on where others have come to since it was asked for. */
const withCountersNow = (design: CanvasRecord, counters: readonly VariableRecord[]): CanvasRecord => ({
  ...design,
  variables: design.variables.map((variable) => {
    const { config } = variable;
    const now = counters.find((one) => one.config[CALC_COUNTER_KEY] === config[CALC_COUNTER_KEY]);
    const next = now?.config[CALC_NEXT_KEY] ?? null;
    if (!config[CALC_COUNTER_KEY] || next === null || next === config[CALC_NEXT_KEY]) return variable;
    const known = { [CALC_NEXT_KEY]: next, [CALC_BEGUN_KEY]: now!.config[CALC_BEGUN_KEY] };
    return { ...variable, value: next, config: { ...config, ...known } };
  }),
});

const counting = (
  variable: CanvasRecord['variables'][number],
  labels: readonly LabelOfPrint[],
): Counting | null => {
  const { value, dataBacked } = variable;
  const config = settingsOf(variable);
  const counter: string = config[CALC_COUNTER_KEY];
  const number = readSerialNumber(value);
  const step = readStep(stepOf(config));
  // Numbers of a list are the list's.
  if (dataBacked || !counter || !number || !step) return null;
  const nameOf = (one: SerialNumber) => seriesOf(counter, one, step < 0n);
  const series = nameOf(number);
  const given = new Set<bigint>();
  let steps = 0;
  for (const label of labels) {
    const text = givenValue(variable, label.given);
    const own = text === null ? null : readSerialNumber(text);
    if (text === null) steps += Number(isCounted(config, label));
    else if (own && nameOf(own) === series) given.add(own.number);
  }
  const inOrder = [...given].sort((a, b) => (a < b === step > 0n ? -1 : 1));
  return {
    counter,
    wanted: {
      series,
      next: String(number.number),
      ...typedNumber(variable),
      begun: config[CALC_BEGUN_KEY],
      step: String(step),
      steps,
      given: inOrder.map(String),
    },
    written: number,
    length: config[CALC_AUTO_PAD_KEY] ? number.length : 0,
    value,
  };
};

/** What a number is in the counter's writing; its own stays as somebody wrote it. */
const written = ({ written: own, length, value }: Counting, number: bigint): string =>
  number === own.number ? String(value) : writeSerialNumber(own, number, length);

const isBefore = ({ wanted }: Counting, a: bigint, b: bigint): boolean =>
  wanted.step.startsWith('-') ? a > b : a < b;

type Taken = Counting & { readonly taken: TakenNumbers };

/** By counter, what its last print has taken; nothing until that has ended. */
const lastTaken = new Map<string, Taken>();

/** By series, the next number behind all prints that have ended. */
const nextBehindEnded = new Map<string, string>();

/** By counter, the numbers of labels that no printer got: cancelled ones, and those that a program takes for lost. */
const free = new Map<string, Set<string>>();

/** By print, the numbers on its last label that came out: the next copy may have the same. */
const lastOut = new Map<string, readonly CounterNumber[]>();

/** Numbers that stay with their labels, also where a cancelled copy has the same. */
let kept: readonly CounterNumber[] = [];

const endCounting = (numbers: readonly Taken[], after: CanvasRecord): AppThunk<Promise<void>> => {
  const reached = ({ counter, taken }: Taken): bigint => {
    const variable = after.variables.find(({ config }) => config[CALC_COUNTER_KEY] === counter);
    return readSerialNumber(variable?.value)?.number ?? BigInt(taken.next);
  };
  return (dispatch) =>
    turns.add(() =>
      dispatch(giveBack(numbers.map((one) => ({ ...one, end: firstFree(one, reached(one)) })))),
    );
};

/** The first free number that no printed one follows. Somebody else may have these from now on. */
const firstFree = ({ counter, wanted }: Counting, end: bigint): bigint => {
  const step = BigInt(wanted.step);
  let first = end;
  while (free.get(counter)?.delete(String(first - step))) first -= step;
  return first;
};

/** Of prints that have ended. */
const giveBackFree = (): AppThunk<Promise<void>> => (dispatch) =>
  turns.add(async () => {
    const ended = [...free.keys()].flatMap((counter) => lastTaken.get(counter) ?? []);
    const numbers = ended.map((one) => ({ ...one, end: firstFree(one, BigInt(one.taken.next)) }));
    await dispatch(giveBack(numbers.filter(({ end, taken }) => String(end) !== taken.next)));
  });

/** Lets the counters go on at the end of what they have printed. What they had taken beyond it is free again. */
const giveBack =
  (numbers: readonly (Taken & { readonly end: bigint })[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const returned = numbers.flatMap(({ taken: { series, next }, end }) =>
      String(end) === next ? [] : [{ series, next: String(end), from: next }],
    );
    const design = getState().saved?.path ?? '';
    const reached = await (returned.length === 0
      ? []
      : request('returnNumbers', { design, returned }).catch((error: Error) => {
          console.error(`numbers of cancelled labels stay unused: ${error.message}`);
          return [];
        }));
    const returnedTo = new Map(returned.map(({ series }, i) => [series, reached[i]]));
    const moved: Record<string, CounterMove> = {};
    for (const { end: _, ...one } of numbers) {
      const { counter, taken, value } = one;
      const before = nextBehindEnded.get(taken.series) ?? taken.next;
      // A later print may have ended sooner.
      const behind = isBefore(one, BigInt(taken.next), BigInt(before)) ? before : taken.next;
      const next = returnedTo.get(taken.series) ?? behind;
      nextBehindEnded.set(taken.series, next);
      const to = written(one, BigInt(next));
      moved[counter] = { from: value, to, begun: taken.begun };
      const now = { written: { ...one.written, number: BigInt(next) }, value: to };
      lastTaken.set(counter, { ...one, ...now, taken: { ...taken, next } });
    }
    await dispatch(moveCounters(moved));
  };

/** The numbers of labels that were cancelled, or lost, go on the next ones. */
export const followCounters = ({ dispatch }: Store): void =>
  followLabels({
    onCancelled: (waiting, keeping) => {
      kept = keeping.flatMap((label) => (label ? numbersOn(label) : []));
      for (const label of waiting) addFree(label, kept);
      void dispatch(giveBackFree());
    },
    onDropped: (label) => addFree(label, kept),
    onEnded: (labels, isGivenUp) => {
      for (const label of labels)
        if (isGivenUp) addFree(label, lastOut.get(label.id) ?? []);
        else lastOut.set(label.id, numbersOn(label));
      forgetOldest(lastOut);
      if (isGivenUp) void dispatch(giveBackFree());
    },
  });

const addFree = (label: PrintJobRecord, others: readonly CounterNumber[]): void => {
  for (const [counter, number] of numbersOn(label))
    if (!others.some((one) => one[0] === counter && one[1] === number))
      free.set(counter, (free.get(counter) ?? new Set()).add(number));
};

type CounterNumber = readonly [counter: string, number: string];

/** A page has those of all its labels. */
const numbersOn = ({ numbers, placed }: PrintJobRecord): CounterNumber[] =>
  (placed ?? [{ numbers }]).flatMap((label) => Object.entries(label.numbers ?? {}));
