import { request } from '../../messages/window/messages';
import { changeOpenFile, getOpenFile } from '../../model/openFile';
import type { CanvasRecord, LastSave, VariableRecord } from '../../model/records';
import {
  counterOfOldDesign,
  isCountingDown,
  isEarlierNumber,
  readSerialNumber,
  type SerialNumber,
  seriesOf,
  writeSerialNumber,
} from '../../model/serialNumbers';
import { type AppThunk, SAVED_UPDATE } from '../../model/store';
import type { WantedNumbers } from '../../model/takenNumbers';
import { CALC_AUTO_PAD_KEY, CALC_COUNTER_KEY, CALC_NEXT_KEY, isCounter } from '../../model/variableKinds';
import { updateCanvasRecordMinor } from '../record/canvasRecord';
import { noteReachedNumbers, withNextNumbers } from '../record/reachedNumbers';
import { updatedSavedWindowState } from '../window/windowMeta';

/** Lets the counters of a design that was just opened go on behind the last label that any computer has printed. */
export const bringPrintedCounters = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { saved, canvasRecord } = getState();
  const design = saved?.path ?? '';
  const counters = canvasRecord.present.variables
    .filter((variable) => isCounter(variable) && !variable.dataBacked)
    .flatMap((variable) => formerNames(variable, design).flatMap((name) => asked(variable, name) ?? []));
  if (counters.length === 0) return;
  const wanted = counters.map((one) => one.wanted);
  const reached = await request('takeNumbers', { design, wanted });
  const moved = new Map<string, { from: string; to: string }>();
  for (const [i, { counter, value, written, length, other, isTyped }] of counters.entries()) {
    const next = BigInt(reached[i]!.next);
    if (next !== written.number)
      moved.set(counter, { from: value, to: other ?? writeSerialNumber(written, next, length) });
    // What somebody typed and saved is where the counter goes on.
    else if (isTyped) moved.set(counter, { from: value, to: value });
  }
  await dispatch(moveCounters(Object.fromEntries(moved)));
};

/** Under which names this computer may know a counter. An earlier version went by where the design lay here. */
const formerNames = ({ name, config }: VariableRecord, design: string): string[] => {
  const counter: string = config[CALC_COUNTER_KEY];
  const { savedAs } = getOpenFile();
  const isOld = savedAs !== design && counter === counterOfOldDesign(savedAs, name);
  return isOld ? [counterOfOldDesign(design, name), counter] : [counter];
};

const asked = ({ config, value }: VariableRecord, name: string) => {
  const written = readSerialNumber(value);
  if (!written || !name) return null;
  const isBackwards = isCountingDown(config);
  const nameOf = (number: SerialNumber) => seriesOf(name, number, isBackwards);
  const last = readSerialNumber(config[CALC_NEXT_KEY]);
  // An earlier number was typed to be printed once more, by whoever saved the design.
  const next = isEarlierNumber({ value, config }) ? last! : written;
  const wanted: WantedNumbers = {
    series: nameOf(written),
    next: String(next.number),
    typed: null,
    step: isBackwards ? '-1' : '1',
    steps: 0,
    given: [],
  };
  return {
    counter: config[CALC_COUNTER_KEY] as string,
    value: String(value),
    written,
    length: config[CALC_AUTO_PAD_KEY] === false ? 0 : written.length,
    other: last && nameOf(last) !== wanted.series ? String(config[CALC_NEXT_KEY]) : null,
    isTyped: last !== null && String(value) !== String(config[CALC_NEXT_KEY]),
    wanted,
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
      await dispatch(updateCanvasRecordMinor(withNextNumbers(present, numbers)));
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
