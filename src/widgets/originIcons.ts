// Pictures of the nine places on a rectangle that an object or a label can be held by.

export type Horizontal = 'left' | 'center' | 'right';
export type Vertical = 'top' | 'center' | 'bottom';

export const horizontals: readonly Horizontal[] = ['left', 'center', 'right'];
export const verticals: readonly Vertical[] = ['top', 'center', 'bottom'];

const places = [5, 12, 19];

/** A frame with nine small dots, the chosen one large. */
const icon = (column: number, row: number): string => {
  const dots = places.flatMap((y, atRow) =>
    places.map((x, atColumn) => {
      const isChosen = atColumn === column && atRow === row;
      return `<circle cx="${x}" cy="${y}" r="${isChosen ? 4 : 1.2}"/>`;
    }),
  );
  const frame = '<path d="M5 5h14v14H5z" fill="none" stroke="#000" stroke-opacity=".45"/>';
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 24 24">${frame}${dots.join('')}</svg>`;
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
