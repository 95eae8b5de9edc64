import {
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
  MOCK_MODE_DEFAULT,
  MOCK_MODE_IMAGE_LEGACY,
  MOCK_MODE_PRINT,
  MOCK_MODE_SAVE,
  MOCK_MODE_SHEET,
  MOCK_TARGET_PRINTER,
} from '../../model/constants';
import { isPreviewPrinter } from '../../model/labelForPrinter';
import type { AppStateRecord } from '../../model/records';

// An output mode says two things: one label on a page or many, and whether each page becomes a file of its own.

/** The preview printer makes files itself: no printer stands behind it. */
export const isMakingFiles = ({ selectedPrinter, labelConfig }: AppStateRecord): boolean =>
  (!selectedPrinter || isPreviewPrinter(selectedPrinter.id)) &&
  !labelConfig.printerConfig[MOCK_TARGET_PRINTER];

export const outputMode = ({ labelConfig }: Pick<AppStateRecord, 'labelConfig'>): string => {
  const mode: string = labelConfig.printerConfig[MOCK_MODE] ?? MOCK_MODE_DEFAULT;
  return mode === MOCK_MODE_IMAGE_LEGACY ? MOCK_MODE_PRINT : mode;
};

/** The mode that saves files where this one doesn't, and the other way round. */
export const withSavingSwitched: Readonly<Record<string, string>> = {
  [MOCK_MODE_PRINT]: MOCK_MODE_SAVE,
  [MOCK_MODE_SAVE]: MOCK_MODE_PRINT,
  [MOCK_MODE_SHEET]: MOCK_MODE_BATCH_PDF,
  [MOCK_MODE_BATCH_PDF]: MOCK_MODE_SHEET,
};
