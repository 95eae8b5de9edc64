import { COLOR_MODE, COLOR_MODE_1C, COLOR_MODE_FULL, SHEET_SIZE_HEIGHT } from '../../model/constants';
import { isFullColor } from '../../model/labelForPrinter';
import { type AppStateRecord, LabelConfigRecord, type SettingsRecord } from '../../model/records';
import { DefaultLoadingSheetLabel } from '../../model/sheets';
import { changesTo, type LabelChange, printerSetting } from './labelChanges';
import { changesForSheet } from './sheetLabel';

// What a design begins with: the defaults of `LabelConfigRecord`, over them what the user's settings say, and for the
// preview printer a page of labels. `fitToPrinter` then adapts the label to its printer.

/** The resolution of a new label, which holds before any printer is known. */
export const withDefaultDpi = (
  labelConfig: LabelConfigRecord,
  { defaultDPI }: SettingsRecord,
): LabelConfigRecord => ({ ...labelConfig, dpi: defaultDPI || labelConfig.dpi });

/** What else the settings say of it, for `updateLabelConfigVars`. */
export const defaultChanges = (
  labelConfig: LabelConfigRecord,
  settings: SettingsRecord,
): readonly LabelChange[] => {
  const { metric, rulerEnabled, showGrid, snapToGrid } = settings;
  return [
    ...changesTo({ metric, rulerEnabled, showGrid, snapToGrid }),
    ...(settings.fullColor === isFullColor(labelConfig)
      ? []
      : [printerSetting(COLOR_MODE, defaultColorMode(settings))]),
  ];
};

export const defaultColorMode = ({ fullColor }: SettingsRecord): string =>
  fullColor ? COLOR_MODE_FULL : COLOR_MODE_1C;

export const firstColors = ({ labelConfig, settings }: AppStateRecord): readonly LabelChange[] =>
  labelConfig.printerConfig[COLOR_MODE] ? [] : [printerSetting(COLOR_MODE, defaultColorMode(settings))];

/**
 * The page for a design that nobody has given one, nor another size than the one it began with. Only a new design
 * also takes the turn and corners of the page's labels.
 */
export const firstPage = ({ labelConfig, saved }: AppStateRecord): readonly LabelChange[] => {
  const { heightMeasure, widthMeasure } = LabelConfigRecord();
  const isFresh =
    !labelConfig.metric &&
    !labelConfig.printerConfig[SHEET_SIZE_HEIGHT] &&
    labelConfig.heightMeasure === heightMeasure &&
    labelConfig.widthMeasure === widthMeasure;
  if (!isFresh) return [];
  const changes = changesForSheet(DefaultLoadingSheetLabel, false);
  return saved === null ? changes : changes.filter(({ name }) => name === 'printerConfig');
};
