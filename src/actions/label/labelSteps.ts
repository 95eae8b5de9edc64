import { isEqual } from '../../lib/values';
import type { AppStateRecord, LabelConfigRecord } from '../../model/records';
import { type AppThunk, LABEL_CONFIG_UPDATE } from '../../model/store';
import { convertMeasures } from '../../render/changes/labelMeasures';
import { calculateLabelDimensions } from '../../render/labelDimensions';
import type { Companion } from '../record/stepCompanions';

// Which changes of the label are steps of their own, and how such a step is taken back.

/** Whether the user sees another label. Units and printer settings are nothing to go back to. */
export const looksDifferent = (before: AppStateRecord, after: AppStateRecord): boolean => {
  const [earlier, later] = [before.canvasRecord.present, after.canvasRecord.present];
  return (
    !isEqual(look(before.labelConfig), look(after.labelConfig)) ||
    earlier.fill !== later.fill ||
    earlier.ink !== later.ink
  );
};

const look = (config: LabelConfigRecord) => {
  const { width, height, shape } = calculateLabelDimensions(config);
  const { roundPercent, backgroundImage, rotate, userContinuous } = config;
  const dots = [width, height, ...Object.values(shape)].map(Math.round);
  return { dots, roundPercent, backgroundImage, rotate, userContinuous };
};

/** Takes the label along when the step between the two is undone or done again. */
export const labelCompanion = (before: LabelConfigRecord, after: LabelConfigRecord): Companion => {
  const restore =
    (config: LabelConfigRecord): AppThunk =>
    (dispatch, getState) => {
      const { labelConfig } = getState();
      dispatch(LABEL_CONFIG_UPDATE({ config: { ...labelConfig, ...geometry(config, labelConfig.metric) } }));
    };
  return { undo: restore(before), redo: restore(after) };
};

/** The settings that objects are placed for, in the wanted unit. */
const geometry = (config: LabelConfigRecord, metric: boolean): Partial<LabelConfigRecord> => {
  const { heightMeasure, widthMeasure, marginBottomMeasure, shape } =
    config.metric === metric ? config : convertMeasures({ ...config, metric });
  const { roundPercent, backgroundImage, rotate, userContinuous, dpi } = config;
  return {
    heightMeasure,
    widthMeasure,
    marginBottomMeasure,
    shape,
    roundPercent,
    backgroundImage,
    rotate,
    userContinuous,
    dpi,
  };
};
