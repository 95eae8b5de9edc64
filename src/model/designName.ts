import { baseName, extensionOf, stemOf } from '../lib/paths';

/** The name by which other programs ask for a design. */
export const designNameOf = (path: string): string =>
  extensionOf(path) === '.tqc' ? stemOf(path) : baseName(path);
