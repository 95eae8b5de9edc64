// Pictures of the nine places on a rectangle that an object or a label can be held by.

import { colors } from './theme/values';

export type Horizontal = 'left' | 'center' | 'right';
export type Vertical = 'top' | 'center' | 'bottom';

export const horizontals: readonly Horizontal[] = ['left', 'center', 'right'];
export const verticals: readonly Vertical[] = ['top', 'center', 'bottom'];

const places = [5, 12, 19];

/** Nine small dots, the chosen one large and blue. */
const icon = (column: number, row: number): string => {
  const dots = places.flatMap((y, atRow) =>
    places.map((x, atColumn) => {
      const isChosen = atColumn === column && atRow === row;
      const [radius, color] = isChosen ? [3.4, colors.blue] : [1.3, colors.ink];
      return `<circle cx="${x}" cy="${y}" r="${radius}" fill="${color}"/>`;
    }),
  );
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">${dots.join('')}</svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
};

/** By both origins, as in "left-top". */
export const svgMap: Readonly<Record<string, string>> = Object.fromEntries(
  horizontals.flatMap((horizontal, column) =>
    verticals.map((vertical, row) => [`${horizontal}-${vertical}`, icon(column, row)]),
  ),
);

export const resolveSvgForAxis = (horizontal: string, vertical: string): string | undefined =>
  svgMap[`${horizontal}-${vertical}`];

/** For origins that have no picture of their own. */
export const LT = svgMap['left-top']!;
