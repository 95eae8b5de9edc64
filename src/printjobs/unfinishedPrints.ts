/** Prints that still draw a label or store their counters, each with what tells whether the user has cancelled it. */
const drawings = new Map<Promise<unknown>, () => boolean>();

export const followDrawing = async <T>(drawing: Promise<T>, isCancelled: () => boolean): Promise<T> => {
  drawings.set(drawing, isCancelled);
  try {
    return await drawing;
  } finally {
    drawings.delete(drawing);
  }
};

export const isDrawing = (): boolean => drawings.size > 0;

/** Whether labels are to come that are in no queue yet. */
export const areLabelsToCome = (): boolean => [...drawings.values()].some((isCancelled) => !isCancelled());

/** Resolves when the design holds the serial numbers that every print so far has used. */
export const drawingsEnded = async (): Promise<void> => {
  while (isDrawing()) await Promise.allSettled(drawings.keys());
};
