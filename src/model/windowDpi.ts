/** Dots per inch of the canvas library. */
export const CANVAS_DPI = 96;

let labelDpi: number | null = null;

/** Kept by the store: the dpi of the window's label configuration. */
export const setWindowDpi = (dpi: number | null): void => {
  labelDpi = dpi;
};

export const getWindowDpi = (): number | null => labelDpi;

/** Canvas dots for each dot of the label; null until the window has a label configuration. */
export const getWindowDpiScale = (): number | null => labelDpi && CANVAS_DPI / labelDpi;
