import { createSelector } from '@reduxjs/toolkit';
import { isBusy } from '../model/busy';
import { MOCK_MODE, MOCK_SAVE_LOCATION } from '../model/constants';
import { isPreviewPrinter, isSavingFiles } from '../model/labelForPrinter';
import type { AppStateRecord, VariableRecord } from '../model/records';
import { KIND_PREFIX_ALIAS, KIND_PREFIX_SCRIPT } from '../model/variableKinds';

/** Labels of a print are being rendered. */
export const isPrintingActive = ({ printQueue }: AppStateRecord): boolean =>
  (printQueue.spoolingProgress ?? 0) > 0;

export const printerError = ({ selectedPrinter }: AppStateRecord): string | null =>
  selectedPrinter ? selectedPrinter.error : 'Select a printer';

/** A batch of files needs a folder to go to. */
const lacksFolder = ({ labelConfig }: AppStateRecord): boolean => {
  const { [MOCK_MODE]: mode, [MOCK_SAVE_LOCATION]: folder } = labelConfig.printerConfig;
  return isSavingFiles(mode) && !folder;
};

/** Whether something is missing that a print needs. */
export const isUnableToPrint = (state: AppStateRecord): boolean =>
  Boolean(printerError(state)) || state.selectedPrinter!.notResponding || lacksFolder(state);

/** What the window does ends by itself, and a print waits for it: who clicks while another program's label is drawn gets his. */
export const isPrintingDisabled = (state: AppStateRecord): boolean =>
  isUnableToPrint(state) || isPrintingActive(state) || isBusy(state);

export const printButtonColor = (state: AppStateRecord): 'red' | 'gray' | 'blue' => {
  if (printerError(state) || lacksFolder(state)) return 'red';
  return isPrintingActive(state) ? 'gray' : 'blue';
};

/** USB printers are wanted and none is there. */
export const hasNoPrinters = ({ settings, printers }: AppStateRecord): boolean =>
  settings.PRINTER_SOURCE_USB && printers.every(({ id }) => isPreviewPrinter(id));

const quantityKinds: readonly (string | null)[] = [null, '', KIND_PREFIX_ALIAS, KIND_PREFIX_SCRIPT];

/** The variables that can say how many labels to print. */
export const quantityVariables = createSelector(
  [({ canvasRecord }: AppStateRecord) => canvasRecord.present.variablesCached],
  (variables): readonly VariableRecord[] => variables.filter(({ kind }) => quantityKinds.includes(kind)),
);
