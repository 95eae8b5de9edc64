import { savedValue } from '../../actions/variables/variableValues';
import type { AppStateRecord, VariableRecord } from '../../model/records';
import { variableRecordToCompoundName } from '../../model/references';

/** Why labels of rows with these columns would lack their values; null when they have them. */
export const columnsFault = (header: readonly string[], design: AppStateRecord): string | null => {
  const shown = design.canvasRecord.present.variables.filter(({ inUse }) => inUse);
  const absent = shown.filter((variable) => !isColumn(variable, header));
  const missing = absent.filter((variable) => comesFromRows(design, variable)).map(({ name }) => name);
  if (missing.length > 0) return `It has no column ${missing.join(', ')}, which the label shows.`;
  const isBlank = absent.some((variable) => variable.kind === null && !savedValue(design, variable));
  return isBlank && absent.length === shown.length
    ? `The label shows none of its columns: ${header.join(', ')}.`
    : null;
};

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
