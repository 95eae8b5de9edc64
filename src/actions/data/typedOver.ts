import type { AppStateRecord } from '../../model/records';
import { isCounter } from '../../model/variableKinds';
import { resolveVariableStateForRow } from '../variables/variableValues';

// A name is put right on the label, for the row that shows. Printed among others, that row has the texts of the list.

let read = '';

/** Why these rows must not print yet: one of them shows other texts than it prints. Null once the user has read it. */
export const unreadTypedOver = (state: AppStateRecord, rows: readonly number[]): string | null => {
  const { selectedRow, data } = state.dataImport;
  if (!rows.includes(selectedRow) || !data[selectedRow]) return null;
  const listed = new Map(
    resolveVariableStateForRow(state, selectedRow).variables.map(({ name, value }) => [name, textOf(value)]),
  );
  // A field without a text has not been typed in: designs that were made elsewhere are saved without their values.
  const typed = state.canvasRecord.present.variables.filter(
    (variable) =>
      variable.value &&
      variable.dataBacked &&
      variable.inUse &&
      !isCounter(variable) &&
      textOf(variable.value) !== listed.get(variable.name),
  );
  const texts = typed.map(({ name, value }) => `"${textOf(value)}" in place of "${listed.get(name)}"`);
  const told = texts.length > 0 ? `Row ${selectedRow + 1} shows ${texts.join(', ')}` : '';
  if (told === read) return null;
  read = told;
  return (
    told &&
    `${told}. That was typed for the label that shows, and here the list's own text would print. Please correct the list, or print again to print what it says.`
  );
};

const textOf = (value: unknown): string => String(value ?? '');
