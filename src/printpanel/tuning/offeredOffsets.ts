import { MOCK_MODE_PRINT, MOCK_MODE_SHEET, MOCK_TARGET_PRINTER } from '../../model/constants';
import { isPreviewPrinter } from '../../model/labelForPrinter';
import type { AppStateRecord } from '../../model/records';
import { type Named, type Offset, offsets } from '../options';
import { outputMode } from '../output/outputMode';

/** The offsets that the printer knows. */
export const offeredOffsets = (
  state: Pick<AppStateRecord, 'selectedPrinter' | 'labelConfig'>,
): readonly Named<Offset>[] =>
  offsets.filter(
    ({ ability, moves }) => state.selectedPrinter?.defaultConfig[ability] && (!moves || canMovePrint(state)),
  );

/** In the preview printer's files only labels on pages of their own have a place that can differ. */
const canMovePrint = (state: Pick<AppStateRecord, 'selectedPrinter' | 'labelConfig'>): boolean => {
  const mode = outputMode(state);
  return (
    !isPreviewPrinter(state.selectedPrinter!.id) ||
    mode === MOCK_MODE_PRINT ||
    (mode === MOCK_MODE_SHEET && Boolean(state.labelConfig.printerConfig[MOCK_TARGET_PRINTER]))
  );
};

/** The whole number that a text begins with, or the empty text; undefined where the number is still to come. */
export const offsetFromText = (text: string): number | '' | undefined => {
  if (text.trim() === '-') return undefined;
  const dots = Number.parseInt(text, 10);
  return Number.isNaN(dots) ? '' : dots;
};

/** The stored number, whatever it is written as, moved by one. */
export const steppedOffset = (stored: unknown, step: 1 | -1): number =>
  (Number.parseInt(String(stored), 10) || 0) + step;
