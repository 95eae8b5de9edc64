import { ELEMENT_TEXT } from '../../model/constants';
import type { CanvasRecord, FontMapRecord } from '../../model/records';

/** Names of the fonts that texts of the design ask for and this computer doesn't have. */
export const missingFonts = ({ objects }: CanvasRecord, { data }: FontMapRecord): string[] => {
  const ids = objects.filter(({ type }) => type === ELEMENT_TEXT).map(({ config }) => config.fontId);
  const missing = ids.filter((id): id is string => typeof id === 'string' && id !== '' && !(id in data));
  return [...new Set(missing.map(fontName))];
};

/** Readable ids begin with the name; the others are only numbers. */
const fontName = (id: string): string =>
  id.startsWith('tq-font-') ? 'an unnamed font' : id.split('-')[0].replace(/([a-z])([A-Z])/g, '$1 $2');
