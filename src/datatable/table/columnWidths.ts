const LEAST = 64;
const MOST = 340;
const CELL_PADDING = 26;
const SORT_MARK = 50;
const FILTER_MARK = 22;
const FILTER_CHIP = 74;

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

/** Room for a column's head where it also offers a filter, and says which one is set. */
export const filteredHeadWidth = (name: string, isFiltered: boolean): number =>
  within(headWidth(name) + FILTER_MARK + (isFiltered ? FILTER_CHIP : 0));

const headWidth = (name: string): number => widthOf(name, '600 13px') + SORT_MARK;

const within = (width: number): number => Math.round(Math.min(Math.max(width, LEAST), MOST));
