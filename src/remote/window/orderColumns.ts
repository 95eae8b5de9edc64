import { savedValue } from '../../actions/variables/variableValues';
import type { AppStateRecord, VariableRecord } from '../../model/records';
import { variableRecordToCompoundName } from '../../model/references';

/** Why labels of rows with these columns would lack their values; null when they have them. */
export const columnsFault = (header: readonly string[], design: AppStateRecord): string | null => {
  const shown = shownVariables(design);
  const absent = shown.filter((variable) => !isColumn(variable, header));
  const missing = missingColumns(header, design);
  if (missing.length > 0) return `It has no column ${missing.join(', ')}, which the label shows.`;
  const isBlank = absent.some((variable) => variable.kind === null && !savedValue(design, variable));
  return isBlank && absent.length === shown.length
    ? `The label shows none of its columns: ${header.join(', ')}.`
    : null;
};

/** What the label shows from rows, and these columns don't have. */
export const missingColumns = (header: readonly string[], design: AppStateRecord): string[] =>
  shownVariables(design)
    .filter((variable) => !isColumn(variable, header) && comesFromRows(design, variable))
    .map(({ name }) => name);

const shownVariables = (design: AppStateRecord): VariableRecord[] =>
  design.canvasRecord.present.variables.filter(({ inUse }) => inUse);

const isColumn = (variable: VariableRecord, header: readonly string[]): boolean =>
  header.some(
    (title) =>
      title === variable.name ||
      title === variableRecordToCompoundName(variable) ||
      title.endsWith(`:${variable.name}`),
  );

/** The design's file says so: the window may hold the rows of an earlier order. */
const comesFromRows = ({ saved, dataImport }: AppStateRecord, variable: VariableRecord): boolean =>
  isColumn(variable, (saved?.dataImport ?? dataImport).header);
