/** Prints that still draw a label or store their counters, cancelled ones included. */
const drawings = new Set<Promise<unknown>>();

export const followDrawing = async <T>(drawing: Promise<T>): Promise<T> => {
  drawings.add(drawing);
  try {
    return await drawing;
  } finally {
    drawings.delete(drawing);
  }
};

export const isDrawing = (): boolean => drawings.size > 0;

/** Resolves when the design holds the serial numbers that every print so far has used. */
export const drawingsEnded = async (): Promise<void> => {
  while (isDrawing()) await Promise.allSettled(drawings);
};
