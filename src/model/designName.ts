import { baseName, extensionOf, stemOf } from '../lib/paths';

/**
 * The name by which other programs ask for a design. A Mac keeps "김" and "ú" in parts: such names look alike, and nobody
 * could tell why one is not found.
 */
export const designNameOf = (path: string): string =>
  (extensionOf(path) === '.tqc' ? stemOf(path) : baseName(path)).normalize();

/** Opens as a new design each time. */
export const isTemplate = (path: string): boolean => extensionOf(path) === '.tqt';

/** Whether it is the name of a design or of a template. */
export const isDesignFile = (path: string): boolean => extensionOf(path) === '.tqc' || isTemplate(path);
