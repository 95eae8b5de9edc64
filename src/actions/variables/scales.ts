/*
 * Puts a scale's reading on the label as a text that refers to a weight variable. The variable is
 * written first and the text is added after it, so the reference has something to show. Both names
 * derive from the scale's name, which is how a second use finds the first one's text.
 */
import { ELEMENT_TEXT } from '../../model/constants';
import type { ScaleRecord } from '../../model/records';
import { referenceTo } from '../../model/references';
import type { AppThunk } from '../../model/store';
import {
  HIDE_ON_FORM_KEY,
  KIND_PREFIX_WEIGHT,
  SCALE_DEVICE_KEY,
  WEIGHT_TO_UNIT_KEY,
} from '../../model/variableKinds';
import { variablize } from '../../model/variableNames';
import { requestAdd } from '../objects/add';
import { setSetting } from '../window/settings';
import { readingOf } from './scaleReadings';
import { updateVariables } from './variables';

/** Puts what a scale weighs onto the label. Done again, the variable follows the scale again. */
export const useScaleAsVariable =
  (scale: ScaleRecord): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const name = variablize(scale.name.toUpperCase());
    const id = `USE_SCALE_${name}`;
    // This is read before anything is dispatched, since it decides both how the variable is stored
    // and whether a text is added.
    const isThere = getState().canvasRecord.present.objects.some((object) => object.id === id);
    // The scale's id in these settings is what showScaleReadings looks up to keep the value
    // current.
    const settings = {
      [SCALE_DEVICE_KEY]: scale.id,
      [HIDE_ON_FORM_KEY]: true,
      [WEIGHT_TO_UNIT_KEY]: scale.unit,
    };
    dispatch(setSetting('scaleSupportFTDI', true));
    // The step that adds the text takes the variable along.
    await dispatch(
      updateVariables(
        [
          { name, value: readingOf(scale) },
          { name, value: settings },
        ],
        !isThere,
      ),
    );
    // A second text with the same id would be added without this return.
    if (isThere) return;
    const payload = `Weight: ${referenceTo({ kind: KIND_PREFIX_WEIGHT, name })}`;
    await dispatch(requestAdd({ id, type: ELEMENT_TEXT, payload, options: { select: false } }));
  };
