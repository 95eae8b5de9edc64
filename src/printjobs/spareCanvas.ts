/** Larger ones take more memory than is worth keeping. */
const MOST_DOTS = 4_000_000;
const IDLE_MS = 30_000;

let spare: HTMLCanvasElement | null = null;
let forgetting: ReturnType<typeof setTimeout> | undefined;

/** A canvas for labels. That of the last print is there at once; to get the memory of a new one takes as long as drawing. */
export const takeElement = (): HTMLCanvasElement => {
  const element = spare ?? document.createElement('canvas');
  spare = null;
  // Every label is read back, which is slow from the memory of a graphics card.
  element.getContext('2d', { willReadFrequently: true });
  return element;
};

/** Its next user begins by giving it a size, which clears it. One is kept. */
export const giveBackElement = (element: HTMLCanvasElement): void => {
  if (spare || element.width * element.height > MOST_DOTS) {
    // Its memory is free at once.
    element.width = 0;
    return;
  }
  spare = element;
  clearTimeout(forgetting);
  forgetting = setTimeout(() => {
    spare = null;
  }, IDLE_MS);
};
