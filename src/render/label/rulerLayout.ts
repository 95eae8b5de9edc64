import { MM_IN_INCHES } from '../../model/constants';
import type { LabelConfigRecord } from '../../model/records';

// Where a ruler's ticks and numbers stand, in label dots. Nothing here draws.

const BASE_RULER_THICKNESS = 35;
const MAX_RULER_THICKNESS = 50;
const METRIC_DIVIDER = 10;
const IMPERIAL_DIVIDER_LARGE = 8;
const IMPERIAL_DIVIDER_SMALL = 16;
export const HASH_MAJOR_THICKNESS = 1.5;
const HASH_MINOR_LENGTH = 7;
export const HASH_INSET = 1;
const TEXT_TOP_MARGIN = 2;
const TEXT_TICK_CLEARANCE = 2;
const LABEL_PAD_PX = 6;
const LABEL_CHAR_WIDTH_FACTOR = 0.65;
/** Room that the last tick keeps to the strip's rounded end. */
const END_ROOM = HASH_MAJOR_THICKNESS + 3 + 1;

export type TickKind = 'major' | 'medium' | 'minor';

export interface Tick {
  readonly position: number;
  readonly kind: TickKind;
}

export interface RulerStyle {
  readonly fontSize: number;
  /** Distance of the numbers' centre line from the strip's outer edge. */
  readonly textInset: number;
  readonly tickLength: Readonly<Record<TickKind, number>>;
}

export interface RulerNumber {
  readonly position: number;
  readonly text: string;
}

/** Thickness of the strip for the longer side of the label. */
export const computeRulerThickness = (length: number): number =>
  Math.min(
    Math.max(BASE_RULER_THICKNESS + Math.round(length / 70), BASE_RULER_THICKNESS),
    MAX_RULER_THICKNESS,
  );

export const computeAdaptiveRulerStyle = (thickness: number): RulerStyle => {
  const fontSize = Math.max(10, Math.round(0.35 * thickness));
  const roomBesideText = thickness - HASH_INSET - TEXT_TOP_MARGIN - fontSize - TEXT_TICK_CLEARANCE;
  const major = Math.max(14, Math.min(Math.round(0.45 * thickness), roomBesideText));
  return {
    fontSize,
    textInset: thickness - HASH_INSET - major - TEXT_TICK_CLEARANCE - Math.ceil(fontSize / 2),
    tickLength: { major, medium: Math.round((major + HASH_MINOR_LENGTH) / 2), minor: HASH_MINOR_LENGTH },
  };
};

/** Ticks to a centimetre, or to an inch. */
const dividerFor = ({ metric, snapToGrid }: LabelConfigRecord): number => {
  if (metric) return METRIC_DIVIDER;
  return snapToGrid === 0 ? IMPERIAL_DIVIDER_LARGE : IMPERIAL_DIVIDER_SMALL;
};

/** The ticks of a ruler that is `length` dots long. There is none at 0. */
export const hashes = (labelConfig: LabelConfigRecord, length: number): Tick[] => {
  const divider = dividerFor(labelConfig);
  const unit = labelConfig.metric ? labelConfig.dpi / (MM_IN_INCHES / 10) : labelConfig.dpi;
  const step = unit / divider;
  const ticks: Tick[] = [];
  if (!(step > 0)) return ticks;
  for (let i = 1; i * step + END_ROOM < length; i++) {
    const kind = i % divider === 0 ? 'major' : i % (divider / 2) === 0 ? 'medium' : 'minor';
    ticks.push({ position: i * step, kind });
  }
  return ticks;
};

/** Which numbers have room beside the last one shown. The first always shows. */
export const filterLabelPositionsWidthAware = (
  numbers: readonly RulerNumber[],
  fontSize: number,
  leastGap = LABEL_PAD_PX,
): RulerNumber[] => {
  const halfWidth = (text: string) => (text.length * fontSize * LABEL_CHAR_WIDTH_FACTOR) / 2 + leastGap / 2;
  let freeFrom = Number.NEGATIVE_INFINITY;
  return numbers.filter(({ position, text }) => {
    if (position - halfWidth(text) < freeFrom) return false;
    freeFrom = position + halfWidth(text);
    return true;
  });
};

/** The whole centimetres or inches that a ruler writes at its major ticks. */
export const rulerNumbers = (ticks: readonly Tick[], fontSize: number): RulerNumber[] =>
  filterLabelPositionsWidthAware(
    ticks
      .filter(({ kind }) => kind === 'major')
      .map(({ position }, i) => ({ position, text: String(i + 1) })),
    fontSize,
  );

/** Maps a value linearly from one range to another. */
export const mapRange = (
  value: number,
  [fromStart, fromEnd]: readonly [number, number],
  [toStart, toEnd]: readonly [number, number],
): number => toStart + ((value - fromStart) * (toEnd - toStart)) / (fromEnd - fromStart);
