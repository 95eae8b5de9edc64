import { baseName } from '../lib/paths';

let documentPath: string | null = null;

/** Path of the window's design file; null while it is untitled. Relative paths in a design begin at its folder. */
export const getDocumentPath = (): string | null => documentPath;

export const setDocumentPath = (path: string): void => {
  documentPath = path;
};

/** The name by which other programs ask for a design. */
export const designNameOf = (path: string): string => baseName(path).replace(/\.tqc$/, '');
