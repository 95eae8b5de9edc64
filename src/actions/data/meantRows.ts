export { rowText } from './chosenRows';

// What printing still asks for. Chosen rows follow their list, and typed numbers are numbers.

export const shownRowDoubt = (_: unknown): string | null => null;
export const chosenRowsDoubt = (_: unknown): string | null => null;
export const typedRowsDoubt = (_: unknown): string | null => null;
export const meansOthers = (..._: readonly unknown[]): boolean => false;
export const typedRowsWereRead = (): void => {};
export const doubtWasRead = (): void => {};
