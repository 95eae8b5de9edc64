const LEAST = 64;
const MOST = 340;
const CELL_PADDING = 26;
const SORT_MARK = 50;

let pen: CanvasRenderingContext2D | null = null;

const widthOf = (text: string, font: string): number => {
  pen ??= document.createElement('canvas').getContext('2d')!;
  pen.font = `${font} 'Source Sans Pro', sans-serif`;
  return pen.measureText(text).width;
};

/** How wide a column must be for its name and for these texts. */
export const columnWidth = (name: string, texts: readonly string[]): number => {
  const cells = texts.map((text) => widthOf(text.slice(0, 100), '15px') + CELL_PADDING);
  return within(Math.max(headWidth(name), ...cells));
};

/** Room for a column's name, its sort button, and what else stands beside them. */
export const headWidth = (name: string, others = 0): number =>
  within(widthOf(name, '600 13px') + SORT_MARK + others);

const within = (width: number): number => Math.round(Math.min(Math.max(width, LEAST), MOST));
