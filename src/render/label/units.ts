import { MM_IN_INCHES } from '../../model/constants';
import type { LabelConfigRecord } from '../../model/records';

// Between dots of the label and the design's unit, inches or millimetres.

export const mmToPixels = ({ dpi }: LabelConfigRecord, mm: number): number => (mm / MM_IN_INCHES) * dpi;

export const pixelsToMeasurement = ({ dpi, metric }: LabelConfigRecord, pixels: number): number =>
  (pixels / dpi) * (metric ? MM_IN_INCHES : 1);

/** Without trailing zeros: "1.25", "2". */
export const pixelsToMeasurementString = (label: LabelConfigRecord, pixels: number, digits = 3): string =>
  String(Number(pixelsToMeasurement(label, pixels).toFixed(digits)));

export const measurementToPixels = ({ dpi, metric }: LabelConfigRecord, measurement: number): number =>
  (metric ? measurement / MM_IN_INCHES : measurement) * dpi;

/** The step of the grid: a millimetre or a sixteenth of an inch. */
export const calculateGrid = ({ dpi, metric }: LabelConfigRecord): number =>
  dpi / (metric ? MM_IN_INCHES : 16);
