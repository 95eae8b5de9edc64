/*
 * Turns one changed form field into a new app state. Most settings go into `labelConfig`, but
 * `fill` and `ink` go into the present canvas record. Changes that affect the layout then pass
 * through `layOut`, where the one shared `LabelSizeShapeHandler` works from the changed state and
 * gives back canvas values to merge in. States are copied and not altered, so a caller has to keep
 * the one it gets back.
 */
import type { Values } from '../../lib/values';
import { CUPS_DRIVER_OPTIONS, DPI_MODE, MOCK_TARGET_PRINTER } from '../../model/constants';
import { printsColors } from '../../model/labelForPrinter';
import { isPicture } from '../../model/objectKinds';
import {
  type AppStateRecord,
  type CanvasRecord,
  type LabelConfigRecord,
  LabelShapeRecord,
} from '../../model/records';
import { getUserCanvas } from '../canvases';
import { LabelSizeShapeHandler } from '../label/LabelSizeShapeHandler';
import { withColoredPictures } from '../recolor';
import { convertMeasures } from './labelMeasures';

/** Puts one change of the label's forms into the state and onto the canvases. Nothing is stored. */
export const handleLabelChange = async (
  state: AppStateRecord,
  property: string,
  // biome-ignore lint/suspicious/noExplicitAny: each property has values of its own kind
  value: any,
): Promise<AppStateRecord> => {
  const { labelConfig } = state;
  // Here and for `ditherConfig`, `value` is itself a pair of `name` and `value`: a single entry
  // changes and its neighbours stay.
  if (property === 'printerConfig') return handlePrinterConfigChange(state, value.name, value.value);
  // These two live in the canvas record, so they must leave before the general path below, which
  // writes to `labelConfig`.
  if (property === 'fill' || property === 'ink') return layOut(withCanvas(state, { [property]: value }));
  if (property === 'ditherConfig')
    return withLabel(state, { ditherConfig: { ...labelConfig.ditherConfig, [value.name]: value.value } });
  // `value` may hold just some fields of the shape; the others keep what they had.
  if (property === 'shape') return layOut(withLabel(state, { shape: { ...labelConfig.shape, ...value } }));
  const changed = withLabel(state, { [property]: value });
  // The follow-up gets the state with the new value already in it. A property without one gives
  // undefined here, and the plain change is then the result.
  return (await followUps[property]?.(changed)) ?? changed;
};

const handlePrinterConfigChange = async (
  state: AppStateRecord,
  name: string,
  value: unknown,
): Promise<AppStateRecord> => {
  const { printerConfig } = state.labelConfig;
  const settings: Values = { ...printerConfig, [name]: value };
  // The exception is spread last, so it wins over the plain value of the same name. It gets the
  // old `printerConfig`, since it may need to merge with the entry from before the change.
  const changed = withLabel(state, {
    printerConfig: { ...settings, ...exceptions[name]?.(value, printerConfig) },
    ...(name === DPI_MODE && { dpi: value as number }),
  });
  // This path never reaches `followUps`, so a new resolution has to be laid out here.
  return name === DPI_MODE ? layOut(changed) : changed;
};

/** Draws the pictures in the colours that label and printer have by now. */
export const withPictureColors = async (state: AppStateRecord): Promise<AppStateRecord> => {
  const { objects } = state.canvasRecord.present;
  const colored = await withColoredPictures(getUserCanvas(), objects, printsColors(state));
  // Compared by identity: when no record was replaced, the very same `state` comes back.
  return colored.every((object, index) => object === objects[index])
    ? state
    : withCanvas(state, { objects: colored });
};

/** Settings that are not stored as they come. */
const exceptions: Readonly<Record<string, (value: unknown, printerConfig: Values) => Values>> = {
  // The new options are laid over the old ones: { a: 1, b: 2 } changed by { b: 3 } gives { a: 1,
  // b: 3 }.
  [CUPS_DRIVER_OPTIONS]: (value, printerConfig) => ({
    [CUPS_DRIVER_OPTIONS]: { ...printerConfig[CUPS_DRIVER_OPTIONS], ...(value as Values) },
  }),
  // No target: the preview itself.
  [MOCK_TARGET_PRINTER]: (value) => ({ [MOCK_TARGET_PRINTER]: value === '' ? null : value }),
};

/** Lays the label view out for the state; the record that comes back has the objects' colours resolved anew. */
const layOut = async (state: AppStateRecord): Promise<AppStateRecord> =>
  withCanvas(state, await LabelSizeShapeHandler.getInstance().setAllWithAppState(state));

/**
 * Gives the state back unchanged, so that it can serve as a follow-up by itself or end another
 * one.
 */
const repaintOutline = (state: AppStateRecord): AppStateRecord => {
  LabelSizeShapeHandler.getInstance().setLabelStyle(state.labelConfig);
  return state;
};

type FollowUp = (state: AppStateRecord) => AppStateRecord | Promise<AppStateRecord>;

/** What else a stored change brings about. */
const followUps: Readonly<Record<string, FollowUp>> = {
  // Switching this on resets corners and shape. Switching it off does not bring the earlier ones
  // back.
  userContinuous: (state) =>
    state.labelConfig.userContinuous
      ? repaintOutline(withLabel(state, { roundPercent: 0, shape: LabelShapeRecord() }))
      : state,
  roundPercent: repaintOutline,
  // `metric` has its new value by now, which `convertMeasures` takes as the unit to convert to.
  // The layout comes after, so that it sees the converted measures.
  metric: (state) => layOut({ ...state, labelConfig: convertMeasures(state.labelConfig) }),
  rotate: (state) => {
    LabelSizeShapeHandler.getInstance().setBgObjectVisiblity(state.ui, state.labelConfig);
    const { rotate } = state.labelConfig;
    // The config of each picture carries its own copy of the label's `rotate`, which has to
    // follow; other objects keep theirs.
    const objects = state.canvasRecord.present.objects.map((record) =>
      isPicture(record.type) ? { ...record, config: { ...record.config, rotate } } : record,
    );
    return withCanvas(state, { objects });
  },
  dpi: layOut,
  widthMeasure: layOut,
  heightMeasure: layOut,
  backgroundImage: layOut,
  rulerEnabled: layOut,
  showGrid: layOut,
  snapToGrid: layOut,
};

const withLabel = (state: AppStateRecord, changes: Partial<LabelConfigRecord>): AppStateRecord => ({
  ...state,
  labelConfig: { ...state.labelConfig, ...changes },
});

/**
 * Replaces parts of `present` only. The rest of `canvasRecord` is carried over, so this adds no
 * step to the history.
 */
export const withCanvas = (state: AppStateRecord, changes: Partial<CanvasRecord>): AppStateRecord => ({
  ...state,
  canvasRecord: { ...state.canvasRecord, present: { ...state.canvasRecord.present, ...changes } },
});
