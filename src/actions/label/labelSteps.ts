import { isEqual } from '../../lib/values';
import type { AppStateRecord, LabelConfigRecord } from '../../model/records';
import { type AppThunk, LABEL_CONFIG_UPDATE } from '../../model/store';
import { convertMeasures } from '../../render/changes/labelMeasures';
import type { Companion } from '../record/stepNotes';

// Which changes of the label are steps of their own, and how such a step is taken back.

/**
 * What the user sets for the label itself. Printer settings are nothing to go back to, nor is the language of the values,
 * which the design may say only since it was saved.
 */
const labelSettings = ({
  ditherConfig,
  ditherKind,
  printerConfig,
  autosizeOnPrint,
  restrictColors,
  fullSVG,
  valuesLocale,
  ...settings
}: LabelConfigRecord) => settings;

/**
 * Whether the user has another label than before, in a way that is worth a step. The first settings of a new label
 * aren't, except its colours: undoing the first object would take them along.
 */
export const isLabelStep = (before: AppStateRecord, after: AppStateRecord): boolean => {
  const { past, present } = before.canvasRecord;
  const { fill, ink } = after.canvasRecord.present;
  if (present.fill !== fill || present.ink !== ink) return true;
  const isNew = present.objects.length === 0 && past.length === 0;
  return !isNew && !isEqual(labelSettings(before.labelConfig), labelSettings(after.labelConfig));
};

/** Takes the label along when the step between the two is undone or done again. */
export const labelCompanion = (before: LabelConfigRecord, after: LabelConfigRecord): Companion => {
  const restore =
    (wanted: LabelConfigRecord): AppThunk =>
    (dispatch, getState) => {
      const { labelConfig } = getState();
      const { metric } = wanted;
      // The page's measures are in the same unit.
      const inUnit =
        labelConfig.metric === metric ? labelConfig : convertMeasures({ ...labelConfig, metric });
      dispatch(LABEL_CONFIG_UPDATE({ config: { ...inUnit, ...labelSettings(wanted) } }));
    };
  return { undo: restore(before), redo: restore(after) };
};
