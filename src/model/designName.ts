import { baseName, extensionOf, stemOf } from '../lib/paths';

/** The name by which other programs ask for a design. */
export const designNameOf = (path: string): string =>
  extensionOf(path) === '.tqc' ? stemOf(path) : baseName(path);

/** Whether it is the name of a design or of a template. */
export const isDesignFile = (path: string): boolean => ['.tqc', '.tqt'].includes(extensionOf(path));
