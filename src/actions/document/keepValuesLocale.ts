import type { AppThunk } from '../../model/store';
import { localeToKeep } from '../../variables/valuesLocale';
import { updateLabelConfig } from '../label/label';

/** Has a design that is saved say in which locale its values were typed. */
export const keepValuesLocale = (): AppThunk => (dispatch, getState) => {
  const { labelConfig } = getState();
  const valuesLocale = localeToKeep(getState());
  if (valuesLocale !== labelConfig.valuesLocale)
    dispatch(updateLabelConfig({ ...labelConfig, valuesLocale }));
};
