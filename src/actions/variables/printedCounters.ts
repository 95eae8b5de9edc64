import { request } from '../../messages/window/messages';
import type { VariableRecord } from '../../model/records';
import {
  isCountingDown,
  isEarlierNumber,
  readSerialNumber,
  seriesOf,
  writeSerialNumber,
} from '../../model/serialNumbers';
import type { AppThunk } from '../../model/store';
import type { WantedNumbers } from '../../model/takenNumbers';
import { CALC_AUTO_PAD_KEY, CALC_COUNTER_KEY, CALC_NEXT_KEY, isCounter } from '../../model/variableKinds';
import { updateCanvasRecordMinor } from '../record/canvasRecord';
import { noteReachedNumbers, withNextNumbers } from '../record/reachedNumbers';
import { updatedSavedWindowState } from '../window/windowMeta';

/** Lets the counters of a design that was just opened go on behind the last label that any computer has printed. */
export const bringPrintedCounters = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const { saved, canvasRecord } = getState();
  const counters = canvasRecord.present.variables.filter(isCounter).flatMap((one) => asked(one) ?? []);
  if (counters.length === 0) return;
  const wanted = counters.map((one) => one.wanted);
  const reached = await request('takeNumbers', { design: saved?.path ?? '', wanted });
  const moved = counters.flatMap(({ counter, value, written, length }, i) => {
    const next = BigInt(reached[i]!.next);
    const to = next === written.number ? value : writeSerialNumber(written, next, length);
    return to === value ? [] : [[counter, { from: value, to }] as const];
  });
  await dispatch(moveCounters(Object.fromEntries(moved)));
};

const asked = ({ config, value, dataBacked }: VariableRecord) => {
  const counter: string = config[CALC_COUNTER_KEY];
  const written = readSerialNumber(value);
  if (!written || !counter || dataBacked) return null;
  const isBackwards = isCountingDown(config);
  const series = seriesOf(counter, written, isBackwards);
  // An earlier number was typed to be printed once more, by whoever saved the design.
  const next = isEarlierNumber({ value, config }) ? readSerialNumber(config[CALC_NEXT_KEY])! : written;
  const wanted: WantedNumbers = {
    series,
    next: String(next.number),
    typed: null,
    step: isBackwards ? '-1' : '1',
    steps: 0,
    given: [],
  };
  const length = config[CALC_AUTO_PAD_KEY] === false ? 0 : written.length;
  return { counter, value: String(value), written, length, wanted };
};

/** Stores what counters print next, except where the user has typed another number since. Undo leaves it as it is. */
export const moveCounters =
  (
    moved: Readonly<Record<string, { readonly from: unknown; readonly to: string }>>,
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { canvasRecord } = getState();
    const { present } = canvasRecord;
    const numbers = new Map(
      present.variables.flatMap(({ config, value }) => {
        const move = Object.hasOwn(moved, config[CALC_COUNTER_KEY]) && moved[config[CALC_COUNTER_KEY]];
        const isUntouched = move && String(value) === String(move.from);
        return isUntouched ? [[config[CALC_COUNTER_KEY] as string, move.to] as const] : [];
      }),
    );
    if (numbers.size === 0) return;
    noteReachedNumbers(canvasRecord, numbers);
    await dispatch(updateCanvasRecordMinor(withNextNumbers(present, numbers)));
    await dispatch(updatedSavedWindowState());
  };
