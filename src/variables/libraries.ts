import { PRINTER_ROWS } from '../model/constants';
import type { AppStateRecord } from '../model/records';
import { KIND_PREFIX_DATE, KIND_PREFIX_SCRIPT } from '../model/variableKinds';
import { loadDates } from './dates';
import { loadScripts } from './scripts';

// Dates and scripts need large libraries that a window does not wait for when it opens. Values are computed
// without waiting, so whoever computes them loads first what the design needs.

/**
 * Settles when the design's variables and rows can be resolved; at once when they need nothing more. Asked before each label:
 * a script that ran too long has taken its engine along.
 */
export const prepareVariables = async ({ canvasRecord, labelConfig }: AppStateRecord): Promise<void> => {
  const kinds = new Set(canvasRecord.present.variables.map(({ kind }) => kind));
  // Rows may be chosen by a regular expression, which runs among the scripts.
  const searchesRows = String(labelConfig.printerConfig[PRINTER_ROWS] ?? '').includes('/');
  if (kinds.has(KIND_PREFIX_SCRIPT) || searchesRows) await loadScripts();
  else if (kinds.has(KIND_PREFIX_DATE)) await loadDates();
};

/** Loads everything: a window calls it once it shows its design, so that editors and row texts never wait. */
export const loadVariableLibraries = (): Promise<void> => loadScripts();
