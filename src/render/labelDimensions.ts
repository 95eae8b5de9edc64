import { withoutNoise } from '../lib/numbers';
import { MM_IN_INCHES } from '../model/constants';
import type { LabelConfigRecord, LabelShapeRecord } from '../model/records';

export const MIN_LABEL_EDGE_LENGTH_INCHES = 0.25;
export const MAX_LABEL_EDGE_LENGTH_INCHES = 24;

const MAX_MARGIN_INCHES = 3;

/** Measures in dots, with the parts of a dot that they have. */
export interface LabelDimensions {
  readonly width: number;
  readonly height: number;
  readonly marginBottom?: number;
  readonly shape: { readonly barWidth?: number; readonly barHeight?: number; readonly tWidth?: number };
}

export const calculateLabelDimensions = (label: LabelConfigRecord): LabelDimensions => {
  const toDots = (measure: string | number, least: number, most: number): number => {
    const length = Number.parseFloat(String(measure)) || 0;
    const inches = label.metric ? length / MM_IN_INCHES : length;
    return withoutNoise(Math.max(Math.min(inches, most), least) * label.dpi);
  };
  const edge = (measure: string | null): number =>
    isSet(measure) ? toDots(measure, MIN_LABEL_EDGE_LENGTH_INCHES, MAX_LABEL_EDGE_LENGTH_INCHES) : 0;
  const shape: { -readonly [K in keyof LabelDimensions['shape']]: number } = {};
  for (const key of ['barWidth', 'barHeight', 'tWidth'] as const) {
    const measure = (label.shape as LabelShapeRecord | null)?.[key];
    if (isSet(measure)) shape[key] = toDots(measure, 0, MAX_LABEL_EDGE_LENGTH_INCHES);
  }
  return {
    height: edge(label.heightMeasure),
    width: edge(label.widthMeasure),
    ...(isSet(label.marginBottomMeasure) && {
      marginBottom: toDots(label.marginBottomMeasure, 0, MAX_MARGIN_INCHES),
    }),
    shape,
  };
};

/** The label's size in inches, as it lies on its paper or, turned, across it. */
export const labelSizeInches = (
  label: LabelConfigRecord,
  isTurned = label.rotate,
): { width: number; height: number } => {
  const { width, height } = calculateLabelDimensions(label);
  const [across, down] = isTurned ? [height, width] : [width, height];
  return { width: across / label.dpi, height: down / label.dpi };
};

const isSet = <T>(measure: T | null | undefined): measure is T => measure !== null && measure !== undefined;
