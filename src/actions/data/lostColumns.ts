import { changeOpenFile, getOpenFile } from '../../model/openFile';
import type { AppStateRecord } from '../../model/records';
import { variableRecordToCompoundName } from '../../model/references';
import { noteOpening, withdrawNote } from '../document/openingNotes';

// A column that got another title in the list: the labels would print without their prices.

/** Those that the label shows, and for which nobody has typed a value. */
export const lostColumns = ({ canvasRecord, dataImport }: AppStateRecord): readonly string[] => {
  const blank = canvasRecord.present.variables.filter(({ inUse, value }) => inUse && !value);
  const names = new Set(blank.flatMap((variable) => [variable.name, variableRecordToCompoundName(variable)]));
  // Undo may have brought it back.
  return getOpenFile().lackingColumns.filter((name) => names.has(name) && !dataImport.header.includes(name));
};

let read = '';

/** Why the labels lack values that they had; null once the user has read it, and means them as they are. */
export const unreadLoss = (state: AppStateRecord): string | null => {
  const lost = lostColumns(state).join(', ');
  if (lost === read) return null;
  read = lost;
  return (
    lost &&
    `The data has no column ${lost} any more, which the label shows. Please print again if it may be missing.`
  );
};

/** Tells the user once which columns are gone. */
export const noteLackOf = (columns: readonly string[]): void => {
  const { lackingColumns } = getOpenFile();
  if (columns.join() === lackingColumns.join()) return;
  withdrawNote(lackNote(lackingColumns));
  changeOpenFile({ lackingColumns: columns });
  if (columns.length > 0) noteOpening(lackNote(columns));
};

/** Whether a note is about columns that the label shows no longer, or that somebody has typed a value for. */
export const isSettledLack = (note: string, state: AppStateRecord): boolean =>
  note === lackNote(getOpenFile().lackingColumns) && lostColumns(state).length === 0;

const lackNote = (columns: readonly string[]): string =>
  `The data has no column ${columns.join(', ')} any more. The labels print without it.`;
