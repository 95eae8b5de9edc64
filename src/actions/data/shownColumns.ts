import type { AppStateRecord, ImportRecord, VariableRecord } from '../../model/records';
import { displayNameOf } from '../../model/references';

// A column may get another title in the list, and the labels their prices from nowhere.

type Design = Pick<AppStateRecord, 'canvasRecord' | 'dataImport'>;

/** The title may name another kind than the label does, or none. */
const isOfColumn = ({ name }: VariableRecord, column: string): boolean => displayNameOf(column) === name;

/** The columns that the label shows and its list had once, but for those with a value that somebody has typed. */
export const lostColumns = ({ canvasRecord, dataImport }: Design): readonly string[] =>
  dataImport.lostColumns.filter((column) =>
    canvasRecord.present.variables.some(
      (variable) => variable.inUse && !variable.value && isOfColumn(variable, column),
    ),
  );

/** Which of them a list with these columns doesn't have. */
export const columnsLostBy = (
  { canvasRecord, dataImport }: Design,
  header: ImportRecord['header'],
): readonly string[] => {
  const used = canvasRecord.present.variables.filter(({ inUse }) => inUse);
  const shown = dataImport.header.filter((column) => used.some((variable) => isOfColumn(variable, column)));
  const names = new Set(header.map(displayNameOf));
  return [...new Set([...dataImport.lostColumns, ...shown])].filter(
    (column) => !names.has(displayNameOf(column)),
  );
};
