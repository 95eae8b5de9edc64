import { request } from '../../messages/window/messages';
import { changeOpenFile, getOpenFile } from '../../model/openFile';
import type { AppStateRecord, CanvasRecord, LastSave, VariableRecord } from '../../model/records';
import { isCountingDown, readSerialNumber, seriesOf, writeSerialNumber } from '../../model/serialNumbers';
import { type AppThunk, SAVED_UPDATE } from '../../model/store';
import type { WantedNumbers } from '../../model/takenNumbers';
import { CALC_AUTO_PAD_KEY, CALC_COUNTER_KEY, CALC_NEXT_KEY, isCounter } from '../../model/variableKinds';
import { updateCanvasRecord } from '../record/canvasRecord';
import { noteReachedNumbers, withNextNumbers } from '../record/reachedNumbers';
import { updatedSavedWindowState } from '../window/windowMeta';

/** Lets the counters of a design that was just opened go on behind the last label that any computer has printed. */
export const bringPrintedCounters = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const design = getState().saved?.path ?? '';
  const counters = countersOf(getState()).filter((variable) => !isTyped(variable));
  if (counters.length === 0) return;
  const reached = await request('takeNumbers', { design, wanted: counters.map(wantedOf) });
  const moved: Record<string, { readonly from: unknown; readonly to: string }> = {};
  for (const [i, { value, config }] of counters.entries()) {
    const { next } = reached[i]!;
    const written = readSerialNumber(value)!;
    if (next === String(written.number)) continue;
    const length = config[CALC_AUTO_PAD_KEY] === false ? 0 : written.length;
    moved[config[CALC_COUNTER_KEY]] = { from: value, to: writeSerialNumber(written, BigInt(next), length) };
  }
  await dispatch(moveCounters(moved));
};

/**
 * What somebody has typed and saves is the new beginning for all who print the design. Their common count has it from now on,
 * and no computer takes it from the file once more.
 */
export const beginTypedNumbers =
  (design: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const typed = countersOf(getState()).filter(isTyped);
    if (typed.length === 0) return;
    const wanted = typed.map(wantedOf).map((one) => ({ ...one, typed: one.next }));
    try {
      await request('takeNumbers', { design, wanted });
    } catch (error) {
      // The next print begins there, or tells why it can't.
      return console.error(`beginTypedNumbers: ${(error as Error).message}`);
    }
    const begun = typed.map(({ value, config }) => [
      config[CALC_COUNTER_KEY],
      { from: value, to: String(value) },
    ]);
    await dispatch(moveCounters(Object.fromEntries(begun)));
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

const wantedOf = ({ value, config }: VariableRecord): WantedNumbers => {
  const written = readSerialNumber(value)!;
  const isDown = isCountingDown(config);
  return {
    series: seriesOf(config[CALC_COUNTER_KEY], written, isDown),
    next: String(written.number),
    typed: null,
    step: isDown ? '-1' : '1',
    steps: 0,
    given: [],
  };
};

export type CounterMoves = Readonly<Record<string, { readonly from: unknown; readonly to: string }>>;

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

const nextNumbers = ({ variables }: CanvasRecord, moves: CounterMoves): ReadonlyMap<string, string> =>
  new Map(
    variables.flatMap(({ config, value }) => {
      const counter: string = config[CALC_COUNTER_KEY];
      const move = Object.hasOwn(moves, counter) && moves[counter];
      const isTyped = move && String(value) !== String(move.from) && value !== config[CALC_NEXT_KEY];
      return move && !isTyped ? [[counter, move.to]] : [];
    }),
  );
