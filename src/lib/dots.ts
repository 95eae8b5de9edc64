// A dot of a label in one colour, as pixels lie in memory: alpha in the highest byte.
export const INK = 0xff000000;
export const PAPER = 0x00ffffff;
