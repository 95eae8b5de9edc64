import { baseName } from '../lib/paths';

/** The name by which other programs ask for a design. */
export const designNameOf = (path: string): string => baseName(path).replace(/\.tqc$/, '');
