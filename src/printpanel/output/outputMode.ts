import { updateLabelConfigWithAsync } from '../../actions/label/label';
import { isPreviewPrinter } from '../../actions/label/printerLabel';
import {
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
  MOCK_MODE_DEFAULT,
  MOCK_MODE_IMAGE_LEGACY,
  MOCK_MODE_PRINT,
  MOCK_MODE_SAVE,
  MOCK_MODE_SHEET,
  MOCK_TARGET_PRINTER,
  PRINTER_COPIES,
} from '../../model/constants';
import type { AppStateRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { changeField } from '../../widgets/form/forms';
import { printForm } from '../printForm';

// An output mode says two things: one label on a page or many, and whether each page becomes a file of its own.

/** The preview printer makes files itself: no printer stands behind it. */
export const isMakingFiles = ({ selectedPrinter, labelConfig }: AppStateRecord): boolean =>
  (!selectedPrinter || isPreviewPrinter(selectedPrinter.id)) &&
  !labelConfig.printerConfig[MOCK_TARGET_PRINTER];

export const outputMode = ({ labelConfig }: Pick<AppStateRecord, 'labelConfig'>): string => {
  const mode: string = labelConfig.printerConfig[MOCK_MODE] ?? MOCK_MODE_DEFAULT;
  return mode === MOCK_MODE_IMAGE_LEGACY ? MOCK_MODE_PRINT : mode;
};

export const isOnPages = (mode: string): boolean => mode === MOCK_MODE_SHEET || mode === MOCK_MODE_BATCH_PDF;

export const isSavingFiles = (mode: string): boolean =>
  mode === MOCK_MODE_SAVE || mode === MOCK_MODE_BATCH_PDF;

/** The mode that saves files where this one doesn't, and the other way round. */
export const withSavingSwitched: Readonly<Record<string, string>> = {
  [MOCK_MODE_PRINT]: MOCK_MODE_SAVE,
  [MOCK_MODE_SAVE]: MOCK_MODE_PRINT,
  [MOCK_MODE_SHEET]: MOCK_MODE_BATCH_PDF,
  [MOCK_MODE_BATCH_PDF]: MOCK_MODE_SHEET,
};

/** Stores another mode at once. Only on sheets, copies still mean the same. */
export const changeMockMode =
  (mode: string): AppThunk<Promise<void>> =>
  async (dispatch) => {
    const change = { name: MOCK_MODE, value: mode };
    if (!(await dispatch(updateLabelConfigWithAsync('printerConfig', change)))) {
      console.warn('Mock Mode selection error', mode);
      return;
    }
    if (mode !== MOCK_MODE_SHEET) dispatch(changeField(printForm, PRINTER_COPIES, null));
  };
