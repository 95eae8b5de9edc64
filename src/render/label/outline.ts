import type { LabelConfigRecord } from '../../model/records';
import { calculateLabelDimensions } from '../labelDimensions';

// The shape of a label as path data. Every outline is symmetric about both axes, so only one quarter is drawn: from
// the middle of the upper long edge to the middle of the right edge, x along the longer side, the origin at
// the label's centre. The other three are its mirror images.

/** A corner of the quarter, and the arc that leads to it; without one a line does. */
interface Step {
  readonly x: number;
  readonly y: number;
  readonly arc?: Arc;
}

interface Arc {
  readonly rx: number;
  readonly ry: number;
  /** Whether it bends inwards, towards the longer axis's outside, as shoulders do. */
  readonly inward: boolean;
}

interface Measures {
  /** Half the longer and half the shorter side. */
  readonly w: number;
  readonly h: number;
  /** The narrow middle: half its length, half its thickness, and the run of its shoulders. */
  readonly bar: number;
  readonly barEdge: number;
  readonly run: number;
  readonly innerRadius: number;
}

/** Exactly this roundness asks for two round ends joined by a bar. */
export const BARBELL = 0.5;

/** The outline as path data, its top left corner at 0, 0. */
export const labelOutlinePath = (label: LabelConfigRecord): string => {
  const { width, height } = calculateLabelDimensions(label);
  return closedPath(quarterOf(label), Math.max(width, height), Math.min(width, height), width < height);
};

const quarterOf = (label: LabelConfigRecord): Step[] => {
  const { width, height, shape } = calculateLabelDimensions(label);
  const length = Math.max(width, height);
  const breadth = Math.min(width, height);
  const round = label.roundPercent;
  const barHeight = Math.min(shape.barHeight ?? 0, breadth - 1);
  const run = Math.min(barHeight > 0 ? (shape.tWidth ?? 0) : 0, length / 2 - 1);
  const barWidth = Math.min(shape.barWidth ?? 0, length - 2 * run - 1);
  const measures: Measures = {
    w: length / 2,
    h: breadth / 2,
    bar: barWidth / 2,
    barEdge: barHeight / 2,
    run,
    innerRadius: barHeight > 0 ? (label.shape?.inRadiusPercent ?? 0) * (breadth / 2) : 0,
  };
  if (round === BARBELL && length / breadth >= 2) return barbell(measures);
  if (round === BARBELL || barWidth <= 0)
    return roundedRectangle(measures, Math.min(length * round, breadth / 2));
  return barredRectangle(measures, breadth * round);
};

const arc = (rx: number, ry = rx): Arc => ({ rx, ry, inward: false });
const inwardArc = (rx: number, ry = rx): Arc => ({ rx, ry, inward: true });

const roundedRectangle = ({ w, h }: Measures, radius: number): Step[] => [
  { x: 0, y: h },
  { x: w - radius, y: h },
  { x: w, y: h - radius, arc: arc(radius) },
  { x: w, y: 0 },
];

const barbell = ({ w, h, barEdge, innerRadius: r }: Measures): Step[] => {
  const centre = w - h;
  const end: Step = { x: w, y: 0, arc: arc(h) };
  // The rounding touches the bar's edge from above and the end's circle from outside.
  const x = centre - Math.sqrt((h + r) ** 2 - (barEdge + r) ** 2);
  if (r === 0 || x < 0) {
    return [{ x: 0, y: barEdge }, { x: centre - Math.sqrt(h ** 2 - barEdge ** 2), y: barEdge }, end];
  }
  const touch = h / (h + r);
  return [
    { x: 0, y: barEdge },
    { x, y: barEdge },
    { x: centre + (x - centre) * touch, y: (barEdge + r) * touch, arc: inwardArc(r) },
    end,
  ];
};

const barredRectangle = (measures: Measures, outerRadius: number): Step[] => {
  const { w, h, barEdge } = measures;
  const shoulder = measures.run > 0 ? curvedShoulder(measures) : steppedShoulder(measures, outerRadius);
  const headStart = shoulder.at(-1)!.x;
  const radius = outerRadius <= w - headStart ? outerRadius : 0;
  return [
    { x: 0, y: barEdge },
    ...shoulder,
    { x: w - radius, y: h },
    { x: w, y: h - radius, arc: arc(radius) },
    { x: w, y: 0 },
  ];
};

/** A corner that its rounding doesn't fit stays sharp. */
const steppedShoulder = ({ w, h, bar, barEdge, innerRadius }: Measures, outerRadius: number): Step[] => {
  const rise = h - barEdge;
  const inner = innerRadius <= Math.min(bar, rise) ? innerRadius : 0;
  const outer = outerRadius <= Math.min(w - bar, rise - inner) ? outerRadius : 0;
  return [
    { x: bar - inner, y: barEdge },
    { x: bar, y: barEdge + inner, arc: inwardArc(inner) },
    { x: bar, y: h - outer },
    { x: bar + outer, y: h, arc: arc(outer) },
  ];
};

/** An S of two equal arcs. Where it would be steeper than 45 degrees the flatter one is stretched. */
const curvedShoulder = ({ h, bar, barEdge, run }: Measures): Step[] => {
  const rise = h - barEdge;
  const middle = { x: bar + run / 2, y: barEdge + rise / 2 };
  const start = { x: bar, y: barEdge };
  const end = { x: bar + run, y: h };
  if (run === rise) return [start, { ...middle, arc: arc(run / 2) }, { ...end, arc: inwardArc(run / 2) }];
  const [long, short] = run > rise ? [run, rise] : [rise, run];
  const radius = ((long / 2) ** 2 + (short / 2) ** 2) / short;
  const rx = (radius * run) / long;
  const ry = (radius * rise) / short;
  return [start, { ...middle, arc: inwardArc(rx, ry) }, { ...end, arc: arc(rx, ry) }];
};

const closedPath = (quarter: readonly Step[], length: number, breadth: number, upright: boolean): string => {
  const point = (x: number, y: number): string => {
    const along = rounded(x + length / 2);
    const across = rounded(y + breadth / 2);
    return upright ? `${across} ${along}` : `${along} ${across}`;
  };
  let last = point(quarter[0]!.x, quarter[0]!.y);
  let path = `M${last}`;
  const draw = (x: number, y: number, by: Arc | undefined): void => {
    const next = point(x, y);
    if (next === last) return;
    last = next;
    if (!by?.rx) path += `L${next}`;
    else if (upright) path += `A${rounded(by.ry)} ${rounded(by.rx)} 0 0 ${by.inward ? 0 : 1} ${next}`;
    else path += `A${rounded(by.rx)} ${rounded(by.ry)} 0 0 ${by.inward ? 1 : 0} ${next}`;
  };
  const forwards = (signX: number, signY: number): void => {
    for (const { x, y, arc: by } of quarter.slice(1)) draw(signX * x, signY * y, by);
  };
  const backwards = (signX: number, signY: number): void => {
    for (let i = quarter.length - 1; i > 0; i--) {
      const to = quarter[i - 1]!;
      draw(signX * to.x, signY * to.y, quarter[i]!.arc);
    }
  };
  forwards(1, 1);
  backwards(1, -1);
  forwards(-1, -1);
  backwards(-1, 1);
  return `${path}Z`;
};

const rounded = (length: number): number => Math.round(length * 1000) / 1000;
