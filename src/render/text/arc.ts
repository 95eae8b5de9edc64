// The part of an ellipse that a curved text follows. Pure.

export interface CurvePlacement {
  /** Degrees counter-clockwise from the right, as the arc runs from start to end. */
  readonly start: number;
  readonly end: number;
  readonly pathSide: 'left' | 'right';
  readonly pathAlign: 'ascender' | 'descender';
}

const OUTSIDE = { pathSide: 'left', pathAlign: 'ascender' } as const;
const INSIDE = { pathSide: 'right', pathAlign: 'descender' } as const;

const placements: Readonly<Record<string, CurvePlacement>> = {
  'left top': { start: 270, end: 360, ...INSIDE },
  'center top': { start: 180, end: 360, ...INSIDE },
  'right top': { start: 180, end: 270, ...INSIDE },
  'left center': { start: 90, end: 270, ...OUTSIDE },
  'center center': { start: 0, end: 360, ...OUTSIDE },
  'right center': { start: 270, end: 450, ...INSIDE },
  'left bottom': { start: 0, end: 90, ...OUTSIDE },
  'center bottom': { start: 0, end: 180, ...OUTSIDE },
  'right bottom': { start: 90, end: 180, ...OUTSIDE },
};

export const curvePlacement = (originX: string | number, originY: string | number): CurvePlacement => {
  const placement = placements[`${originX} ${originY}`];
  if (!placement) console.warn('_arc unknown origins', originX, originY);
  return placement ?? placements['center bottom']!;
};

/** SVG path data; the half ellipse fills a box of that width and height. Every arc runs clockwise on the screen. */
export const arcPath = ({ start, end }: CurvePlacement, width: number, height: number): string => {
  const pieces = Math.ceil((end - start) / 45);
  const step = (-(end - start) / pieces) * DEGREE;
  const handle = (4 / 3) * Math.tan(step / 4);
  const point = (x: number, y: number): string => `${round((x * width) / 2)} ${round(-y * height)}`;
  let angle = end * DEGREE;
  let path = `M ${point(Math.cos(angle), Math.sin(angle))}`;
  for (let i = 0; i < pieces; i++) {
    const next = angle + step;
    const [cos, sin, nextCos, nextSin] = [Math.cos(angle), Math.sin(angle), Math.cos(next), Math.sin(next)];
    const controls = [
      point(cos - handle * sin, sin + handle * cos),
      point(nextCos + handle * nextSin, nextSin - handle * nextCos),
      point(nextCos, nextSin),
    ];
    path += ` C ${controls.join(' ')}`;
    angle = next;
  }
  return path;
};

export const arcLength = ({ start, end }: CurvePlacement, width: number, height: number): number => {
  const step = ((end - start) * DEGREE) / LENGTH_STEPS;
  let length = 0;
  for (let i = 0; i < LENGTH_STEPS; i++) {
    const angle = start * DEGREE + (i + 0.5) * step;
    length += Math.hypot((Math.sin(angle) * width) / 2, Math.cos(angle) * height) * step;
  }
  return length;
};

const DEGREE = Math.PI / 180;
/** Good to a millionth for every ellipse that is not nearly flat. */
const LENGTH_STEPS = 360;

const round = (value: number): number => Math.round(value * 1000) / 1000;
