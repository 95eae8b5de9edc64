import { request } from '../../messages/window/messages';
import { changeOpenFile, getOpenFile } from '../../model/openFile';
import type { AppStateRecord, CanvasRecord, LastSave, VariableRecord } from '../../model/records';
import { isCountingDown, readSerialNumber, seriesOf, writeSerialNumber } from '../../model/serialNumbers';
import { type AppThunk, SAVED_UPDATE } from '../../model/store';
import type { TakenNumbers, WantedNumbers } from '../../model/takenNumbers';
import {
  CALC_AUTO_PAD_KEY,
  CALC_BEGUN_KEY,
  CALC_COUNTER_KEY,
  CALC_HIGHEST_BEGUN_KEY,
  CALC_HIGHEST_KEY,
  CALC_NEXT_KEY,
  isCounter,
} from '../../model/variableKinds';
import { updateCanvasRecord } from '../record/canvasRecord';
import { noteReachedNumbers, withNextNumbers } from '../record/reachedNumbers';
import type { NextNumber } from '../record/stepNotes';
import { updatedSavedWindowState } from '../window/windowMeta';

/** Lets the counters of a design that was just opened go on behind the last label that any computer has printed. */
export const bringPrintedCounters = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const design = getState().saved?.path ?? '';
  const counters = countersOf(getState()).filter((variable) => !isTyped(variable));
  if (counters.length === 0) return;
  const { savedAs } = getOpenFile();
  const reached = await request('takeNumbers', { design, savedAs, wanted: counters.map(wantedOf) });
  const isNew = ({ value, config }: VariableRecord, { next, begun }: TakenNumbers) =>
    next !== String(readSerialNumber(value)!.number) || begun !== config[CALC_BEGUN_KEY];
  const moved = counters.flatMap((counter, i) =>
    isNew(counter, reached[i]!) ? [[counter.config[CALC_COUNTER_KEY], moveTo(counter, reached[i]!)]] : [],
  );
  await dispatch(moveCounters(Object.fromEntries(moved)));
};

const moveTo = ({ value, config }: VariableRecord, { next, begun }: TakenNumbers): CounterMove => {
  const written = readSerialNumber(value)!;
  const length = config[CALC_AUTO_PAD_KEY] === false ? 0 : written.length;
  const isSame = next === String(written.number);
  return {
    from: value,
    to: isSame ? String(value) : writeSerialNumber(written, BigInt(next), length),
    begun,
  };
};

/**
 * What somebody has typed, and saves or has returned to, is the new beginning for all who print the design. Their common count
 * has it from now on, and no computer takes it from the file once more.
 */
export const beginTypedNumbers =
  (design: string, isMeant = isTyped): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const typed = countersOf(getState()).filter((variable) => isTyped(variable) && isMeant(variable));
    if (typed.length === 0) return;
    try {
      const taken = await request('takeNumbers', { design, wanted: typed.map(wantedOf) });
      const moved = typed.map((one, i) => [one.config[CALC_COUNTER_KEY], moveTo(one, taken[i]!)]);
      await dispatch(moveCounters(Object.fromEntries(moved)));
    } catch (error) {
      // The next print begins there, or tells why it can't.
      console.error(`beginTypedNumbers: ${(error as Error).message}`);
    }
  };

const countersOf = ({ canvasRecord }: AppStateRecord): readonly VariableRecord[] =>
  canvasRecord.present.variables.filter(
    (variable) =>
      isCounter(variable) &&
      !variable.dataBacked &&
      variable.config[CALC_COUNTER_KEY] &&
      readSerialNumber(variable.value),
  );

/** Whether somebody has typed a number since the last print. */
export const isTyped = ({ value, config }: VariableRecord): boolean =>
  (config[CALC_NEXT_KEY] ?? null) !== null && String(config[CALC_NEXT_KEY]) !== String(value);

/** Who types the highest number again goes on there, together with all others. Any other one begins anew. */
export const typedNumber = (variable: VariableRecord): Pick<WantedNumbers, 'typed' | 'returnsTo'> => {
  const { value, config } = variable;
  if (!isTyped(variable)) return { typed: null };
  if (String(value) === config[CALC_HIGHEST_KEY])
    return { typed: null, returnsTo: config[CALC_HIGHEST_BEGUN_KEY] ?? '0' };
  return { typed: String(readSerialNumber(value)!.number) };
};

const wantedOf = (variable: VariableRecord): WantedNumbers => {
  const { value, config } = variable;
  const written = readSerialNumber(value)!;
  const isDown = isCountingDown(config);
  return {
    series: seriesOf(config[CALC_COUNTER_KEY], written, isDown),
    next: String(written.number),
    ...typedNumber(variable),
    begun: config[CALC_BEGUN_KEY],
    step: isDown ? '-1' : '1',
    steps: 0,
    given: [],
  };
};

export interface CounterMove extends Pick<NextNumber, 'begun'> {
  readonly from: unknown;
  readonly to: string;
}

export type CounterMoves = Readonly<Record<string, CounterMove>>;

/** Stores what counters print next, except where another number has been typed since. Undo leaves it as it is. */
export const moveCounters =
  (moves: CounterMoves): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { canvasRecord, saved } = getState();
    const { present } = canvasRecord;
    const numbers = nextNumbers(present, moves);
    if (numbers.size > 0) {
      noteReachedNumbers(canvasRecord, numbers);
      await dispatch(updateCanvasRecord(withNextNumbers(present, numbers), 'minor'));
    }
    const moved = <Part extends Pick<LastSave, 'canvasRecord'>>(part: Part): Part => ({
      ...part,
      canvasRecord: withNextNumbers(part.canvasRecord, nextNumbers(part.canvasRecord, moves)),
    });
    // Kept beside the file, they are no work that could get lost with the window.
    if (saved?.path && Object.keys(moves).length > 0)
      dispatch(SAVED_UPDATE({ record: { ...moved(saved), inFile: saved.inFile && moved(saved.inFile) } }));
    const { newer } = getOpenFile();
    if (newer) changeOpenFile({ newer: { ...newer, design: moved(newer.design) } });
    await dispatch(updatedSavedWindowState());
  };

const nextNumbers = ({ variables }: CanvasRecord, moves: CounterMoves): ReadonlyMap<string, NextNumber> =>
  new Map(
    variables.flatMap(({ config, value }) => {
      const counter: string = config[CALC_COUNTER_KEY];
      const move = Object.hasOwn(moves, counter) && moves[counter];
      if (!move) return [];
      const isTyped = String(value) !== String(move.from) && value !== config[CALC_NEXT_KEY];
      // Somebody has begun anew, or returned, while a print of before went on.
      const isOld = Number(move.begun ?? 0) < Number(config[CALC_BEGUN_KEY] ?? 0);
      return !isTyped && !isOld ? [[counter, { value: move.to, begun: move.begun }]] : [];
    }),
  );
