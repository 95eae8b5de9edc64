import { moveCounters } from '../actions/variables/printedCounters';
import type { Values } from '../lib/values';
import { request } from '../messages/window/messages';
import type { CanvasRecord, PrintJobRecord } from '../model/records';
import { readSerialNumber, type SerialNumber, seriesOf, writeSerialNumber } from '../model/serialNumbers';
import type { AppThunk, Store } from '../model/store';
import type { TakenNumbers, WantedNumbers } from '../model/takenNumbers';
import { CALC_AUTO_PAD_KEY, CALC_COUNTER_KEY, CALC_NEXT_KEY } from '../model/variableKinds';
import { countersOf, givenValue, isCounted, settingsOf, stepOf } from './counters';
import { isDrawing } from './drawings';
import { NotPrintable, type PlannedLabel } from './plan';
import type { LabelSource } from './preparedLabel';
import { followCancelled } from './queue';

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
  /** Where the counter goes on after an earlier number that is written otherwise. */
  readonly other: string | null;
}

export interface PrintNumbers {
  /** The design with the numbers of its first label. */
  readonly design: CanvasRecord;
  /** By counter, the numbers that have never printed before this label. */
  readonly newOn: (design: CanvasRecord, label: PlannedLabel) => Values;
  /** Lets the design's counters go on behind the last label. */
  readonly end: (after: CanvasRecord) => AppThunk<Promise<void>>;
}

/** Fails with what the user must know when the numbers could print twice. */
export const takeNumbers =
  (
    design: CanvasRecord,
    plan: readonly PlannedLabel[],
    source: LabelSource,
  ): AppThunk<Promise<PrintNumbers>> =>
  async (_dispatch, getState) => {
    unprinted = new Map();
    const countings = countersOf(design).flatMap((variable) => counting(variable, plan, source) ?? []);
    const wanted = countings.map((one) => one.wanted);
    const path = getState().saved?.path ?? '';
    const taken =
      wanted.length === 0
        ? []
        : await request('takeNumbers', { design: path, wanted }).catch((error: Error) => {
            throw new NotPrintable(error.message);
          });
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
            if (number === undefined || givenValue(variable, source.givenTo(label)) !== null) return [];
            return isBefore(one!, number, BigInt(one!.taken.fresh)) ? [] : [[one!.counter, String(number)]];
          }),
        ),
      end: (after) => endCounting([...numbers.values()], after),
    };
  };

const counting = (
  variable: CanvasRecord['variables'][number],
  plan: readonly PlannedLabel[],
  source: LabelSource,
): Counting | null => {
  const { value, dataBacked } = variable;
  const config = settingsOf(variable);
  const counter: string = config[CALC_COUNTER_KEY];
  const number = readSerialNumber(value);
  const step = readSerialNumber(stepOf(config))?.number;
  // Numbers of a list are the list's.
  if (dataBacked || !counter || !number || !step) return null;
  const nameOf = (one: SerialNumber) => seriesOf(counter, one, step < 0n);
  const series = nameOf(number);
  const next = readSerialNumber(config[CALC_NEXT_KEY]);
  const isTyped = next !== null && String(value) !== String(config[CALC_NEXT_KEY]);
  const isAlike = next !== null && nameOf(next) === series;
  const given = new Set<bigint>();
  let steps = 0;
  for (const label of plan) {
    const text = givenValue(variable, source.givenTo(label));
    const own = text === null ? null : readSerialNumber(text);
    if (text === null) steps += Number(isCounted(config, source.placeOf(label)));
    else if (own && nameOf(own) === series) given.add(own.number);
  }
  const inOrder = [...given].sort((a, b) => (a < b === step > 0n ? -1 : 1));
  return {
    counter,
    wanted: {
      series,
      next: String(isAlike ? next.number : number.number),
      typed: isTyped ? String(number.number) : null,
      step: String(step),
      steps,
      given: inOrder.map(String),
    },
    written: number,
    length: config[CALC_AUTO_PAD_KEY] ? number.length : 0,
    value,
    other: isTyped && !isAlike ? String(config[CALC_NEXT_KEY]) : null,
  };
};

/** What a number is in the counter's writing; its own stays as somebody wrote it. */
const written = ({ written: own, length, value }: Counting, number: bigint): string =>
  number === own.number ? String(value) : writeSerialNumber(own, number, length);

const isBefore = ({ wanted }: Counting, a: bigint, b: bigint): boolean =>
  wanted.step.startsWith('-') ? a > b : a < b;

type Taken = Counting & { readonly taken: TakenNumbers };

/** What the last print of each counter has taken. */
const last = new Map<string, Taken>();

/** By counter, the numbers of cancelled labels whose print still draws further ones. */
let unprinted = new Map<string, Set<string>>();

/** Numbers that stay with their labels, also where a cancelled copy has the same. */
let kept: readonly CounterNumber[] = [];

const endCounting =
  (numbers: readonly Taken[], after: CanvasRecord): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const backTo = numbers.map((one) => {
      const { counter, taken } = one;
      const reached = after.variables.find(({ config }) => config[CALC_COUNTER_KEY] === counter);
      const end = readSerialNumber(reached?.value)?.number ?? BigInt(taken.next);
      const cancelled = [...(unprinted.get(counter) ?? [])].map(BigInt);
      const [latest] = cancelled.sort((a, b) => (isBefore(one, a, b) ? 1 : -1));
      if (latest !== undefined) return firstUnprinted(one, latest + BigInt(one.wanted.step));
      return isBefore(one, end, BigInt(taken.fresh)) ? BigInt(taken.fresh) : end;
    });
    await dispatch(giveBack(numbers, backTo));
  };

/** The first of the cancelled numbers that no printed one follows. */
const firstUnprinted = ({ counter, wanted }: Counting, end: bigint): bigint => {
  const step = BigInt(wanted.step);
  let first = end;
  while (unprinted.get(counter)?.has(String(first - step))) first -= step;
  return first;
};

const giveBack =
  (numbers: readonly Taken[], backTo: readonly bigint[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const returned = numbers.flatMap(({ wanted: { series }, taken }, i) =>
      String(backTo[i]) === taken.next ? [] : [{ series, next: String(backTo[i]), from: taken.next }],
    );
    const design = getState().saved?.path ?? '';
    const reached = await (returned.length === 0
      ? []
      : request('returnNumbers', { design, returned }).catch((error: Error) => {
          console.error(`numbers of cancelled labels stay unused: ${error.message}`);
          return [];
        }));
    const now = new Map(returned.map(({ series }, i) => [series, reached[i]]));
    const moved: Record<string, { from: unknown; to: string }> = {};
    for (const one of numbers) {
      const { counter, taken, other, value, wanted } = one;
      const next = now.get(wanted.series) ?? taken.next;
      const isReprint = taken.fresh !== taken.first && taken.next === taken.fresh;
      const to = isReprint && other !== null ? other : written(one, BigInt(next));
      moved[counter] = { from: value, to };
      last.set(counter, { ...one, value: to, taken: { ...taken, next } });
    }
    await dispatch(moveCounters(moved));
  };

/** The numbers of labels that were cancelled go on the next ones. */
export const followCounters = ({ dispatch }: Store): void =>
  followCancelled({
    onCancelled: (waiting, keeping) => {
      unprinted = new Map();
      kept = keeping.flatMap((label) => (label ? numbersOn(label) : []));
      waiting.forEach(addUnprinted);
      if (isDrawing()) return;
      const counters = [...unprinted.keys()].flatMap((counter) => last.get(counter) ?? []);
      void dispatch(
        giveBack(
          counters,
          counters.map((one) => firstUnprinted(one, BigInt(one.taken.next))),
        ),
      );
    },
    onDropped: addUnprinted,
  });

const addUnprinted = (label: PrintJobRecord): void => {
  for (const [counter, number] of numbersOn(label))
    if (!kept.some((one) => one[0] === counter && one[1] === number))
      unprinted.set(counter, (unprinted.get(counter) ?? new Set()).add(number));
};

type CounterNumber = readonly [counter: string, number: string];

/** A page has those of all its labels. */
const numbersOn = ({ numbers, placed }: PrintJobRecord): CounterNumber[] =>
  (placed ?? [{ numbers }]).flatMap((label) => Object.entries(label.numbers ?? {}));
