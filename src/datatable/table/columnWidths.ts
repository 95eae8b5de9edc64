const LEAST = 64;
const MOST = 340;
const CELL_PADDING = 26;
/** Room for the header's marks beside its name. */
const HEADER_MARKS = 64;

let pen: CanvasRenderingContext2D | null = null;

const widthOf = (text: string, font: string): number => {
  pen ??= document.createElement('canvas').getContext('2d')!;
  pen.font = `${font} 'Source Sans Pro', sans-serif`;
  return pen.measureText(text).width;
};

/** How wide a column must be for its name and for these texts. */
export const columnWidth = (name: string, texts: readonly string[]): number => {
  const cells = texts.map((text) => widthOf(text.slice(0, 100), '15px') + CELL_PADDING);
  const wanted = Math.max(widthOf(name, '600 13px') + HEADER_MARKS, ...cells);
  return Math.round(Math.min(Math.max(wanted, LEAST), MOST));
};
