import { FontKindBuiltIn } from './constants';
import type { FontEntry } from './records';

/** How a page names one font of the catalogue: as a family of its own. */
export const fontFace = ({ raw }: FontEntry): { readonly weight: string; readonly style: string } => ({
  weight: String(weightOf(raw)),
  style: raw.italic ? 'italic' : 'normal',
});

/** Bold fonts that come with the application say no weight; without one the browser would thicken them again. */
const weightOf = ({ kind, style, weight }: FontEntry['raw']): number =>
  kind === FontKindBuiltIn && /bold|black|heavy/i.test(style) ? 700 : weight;
