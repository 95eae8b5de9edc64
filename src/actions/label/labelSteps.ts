import { isEqual } from '../../lib/values';
import type { AppStateRecord, LabelConfigRecord } from '../../model/records';
import { type AppThunk, LABEL_CONFIG_UPDATE } from '../../model/store';
import { convertMeasures } from '../../render/changes/labelMeasures';
import type { Companion } from '../record/stepCompanions';

// Which changes of the label are steps of their own, and how such a step is taken back.

/** What the user sets for the label itself. Printer settings are nothing to go back to. */
const labelSettings = ({
  ditherConfig,
  ditherKind,
  printerConfig,
  autosizeOnPrint,
  restrictColors,
  fullSVG,
  ...settings
}: LabelConfigRecord) => settings;

/** Whether the user has another label than before. */
export const isLabelStep = (before: AppStateRecord, after: AppStateRecord): boolean => {
  const [earlier, later] = [before.canvasRecord.present, after.canvasRecord.present];
  return (
    !isEqual(labelSettings(before.labelConfig), labelSettings(after.labelConfig)) ||
    earlier.fill !== later.fill ||
    earlier.ink !== later.ink
  );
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
