import { createSelector } from '@reduxjs/toolkit';
import { updateLabelConfigVars } from '../../actions/label/label';
import { changesTo } from '../../actions/label/labelChanges';
import { isLoading } from '../../model/busy';
import type { AppStateRecord } from '../../model/records';
import type { Form } from '../../widgets/form/forms';

/** The Label tab's form: the label's settings, with the design's two colours. */
export const labelForm: Form = {
  name: 'label',
  initialValues: createSelector(
    [
      ({ labelConfig }: AppStateRecord) => labelConfig,
      ({ canvasRecord }: AppStateRecord) => canvasRecord.present.fill,
      ({ canvasRecord }: AppStateRecord) => canvasRecord.present.ink,
    ],
    (labelConfig, fill, ink) => ({ ...labelConfig, fill, ink }),
  ),
  store: (changes) => async (dispatch, getState) => {
    // What was typed into the design before must not reach the one that is being opened.
    if (isLoading(getState())) return true;
    return dispatch(updateLabelConfigVars(changesTo(changes)));
  },
};
