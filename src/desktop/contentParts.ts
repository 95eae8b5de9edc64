const PARTS = 16;
const PART_BYTES = 64 * 1024;

/**
 * Which bytes tell the content of a file from any other of its size: all of a small one, and parts from all over a large
 * one, which may come over a slow line before each print. Gives where each begins and ends.
 */
export const contentParts = (size: number): readonly (readonly [start: number, end: number])[] => {
  if (size <= PARTS * PART_BYTES) return [[0, size]];
  const step = (size - PART_BYTES) / (PARTS - 1);
  return Array.from({ length: PARTS }, (_, index) => {
    const start = Math.floor(index * step);
    return [start, start + PART_BYTES];
  });
};
