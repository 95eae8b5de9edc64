import type { AppStateRecord, ImportRecord, VariableRecord } from '../../model/records';
import { variableRecordToCompoundName } from '../../model/references';

// A column may get another title in the list, and the labels their prices from nowhere.

type Design = Pick<AppStateRecord, 'canvasRecord' | 'dataImport'>;

const isOfColumn = (variable: VariableRecord, column: string): boolean =>
  column === variable.name || column === variableRecordToCompoundName(variable);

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
  return [...new Set([...dataImport.lostColumns, ...shown])].filter((column) => !header.includes(column));
};
