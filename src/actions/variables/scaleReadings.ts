import { isEqual, type Values } from '../../lib/values';
import type { AppStateRecord, ScaleRecord } from '../../model/records';
import { type AppThunk, SCALE_ENUMERATE_SUCCESS } from '../../model/store';
import { KIND_PREFIX_WEIGHT, SCALE_DEVICE_KEY } from '../../model/variableKinds';
import { updateCanvasRecord } from '../record/canvasRecord';
import { mergeVariables } from './variableValues';

/** What a scale shows, as a weight variable reads it. */
export const readingOf = ({ value, unit }: Pick<ScaleRecord, 'value' | 'unit'>): string =>
  `${value ?? ''} ${unit ?? ''}`.trim();

/** Takes over what the scales weigh. */
export const takeScales =
  (scales: readonly ScaleRecord[]): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (isEqual(scales, getState().scales)) return;
    dispatch(SCALE_ENUMERATE_SUCCESS({ results: scales }));
    await dispatch(showScaleReadings());
  };

/**
 * Weight variables that are tied to a scale show what it reads now, also after the design was opened or undone. A scale
 * that moves would fill the history of undo.
 */
export const showScaleReadings = (): AppThunk<Promise<void>> => async (dispatch, getState) => {
  const readings = newReadings(getState());
  if (Object.keys(readings).length > 0)
    await dispatch(updateCanvasRecord(mergeVariables(getState().canvasRecord.present, readings), 'minor'));
};

const newReadings = ({ scales, canvasRecord: { present } }: AppStateRecord): Values =>
  Object.fromEntries(
    present.variables.flatMap(({ name, kind, config, value }) => {
      const scale = scales.find(({ id }) => id === config[SCALE_DEVICE_KEY]);
      const reading = kind === KIND_PREFIX_WEIGHT && scale ? readingOf(scale) : value;
      return reading === value ? [] : [[name, reading]];
    }),
  );
