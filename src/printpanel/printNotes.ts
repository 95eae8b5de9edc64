import { createSelector } from '@reduxjs/toolkit';
import { lostColumns } from '../actions/data/shownColumns';
import { resolveVariableStateForRow } from '../actions/variables/variableValues';
import { shortStringForDataSourceRecord } from '../import/dataSource';
import { PRINTER_COPIES, PRINTER_ROWS } from '../model/constants';
import { standInNote } from '../model/designPrinter';
import { misfitOf } from '../model/misfit';
import type { AppStateRecord } from '../model/records';
import { highestNumber } from '../model/serialNumbers';
import { isCounter } from '../model/variableKinds';
import { missingCopies } from '../printjobs/amounts';
import { countersOf } from '../printjobs/counters';
import type { PrintedView } from '../render/DesignCanvas';
import { queueForRowString } from '../variables/rowQueue';
import { valuesLocale } from '../variables/valuesLocale';
import { chosenPrinterText, isChosen, printerChoices, printerSelection } from './printers/printerChoices';

/**
 * What a person should know before he prints, in lines. A rule with nothing to say answers null or an empty text. `printed`:
 * how the label prints, once it is drawn.
 */
export const printNotes = (state: AppStateRecord, printed: PrintedView | null = null): readonly string[] =>
  rules.flatMap((noteOf) => noteOf(state, printed) || []);

type Rule = (state: AppStateRecord, printed?: PrintedView | null) => string | null;

/** The design prints on a printer of the system or the network, and this computer doesn't have that. */
const missingTarget: Rule = (state) => {
  const selection = printerSelection(state);
  const choices = printerChoices(state.printers);
  const isListed = selection.targetId === null || choices.some((choice) => isChosen(choice, selection));
  return isListed
    ? null
    : `${chosenPrinterText(choices, selection)} is not connected. Please choose another printer.`;
};

const misfit: Rule = ({ labelConfig, selectedPrinter }, printed) =>
  selectedPrinter && misfitOf(labelConfig, selectedPrinter, printed?.dots?.blank);

/** What shows prints, but a long name across the line below it is easily overlooked. */
const lostText: Rule = (_, printed) => printed?.loss ?? null;

const copiesWithoutColumn: Rule = (state) =>
  missingCopies(state.labelConfig.printerConfig[PRINTER_COPIES], state);

const emptyList: Rule = ({ dataImport }) =>
  dataImport.isEmpty
    ? `${shortStringForDataSourceRecord(dataImport.dataSource)} is empty. The label shows a row that it had before.`
    : null;

const missingColumns: Rule = (state) => {
  if (copiesWithoutColumn(state)) return null;
  const columns = lostColumns(state).join(', ');
  return columns && `The data has no column ${columns} any more. The labels print without it.`;
};

/** What was typed over a row is for the label that shows. */
const typedOverRow: Rule = (state) => {
  const { selectedRow, data } = state.dataImport;
  if (!data[selectedRow] || !isShownRowListed(state)) return null;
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
  if (typed.length === 0) return null;
  const texts = typed.map(({ name, value }) => `"${listed.get(name)}", not "${textOf(value)}"`);
  return `Row ${selectedRow + 1} prints as it is in the list: ${texts.join(', ')}. To print what the label shows, empty Data Rows. To correct the list, choose "Edit" on the Data tab.`;
};

/** Somebody has sent a counter back, perhaps only to print one label again. */
const repeatedNumbers: Rule = ({ canvasRecord }) => {
  const counters = countersOf(canvasRecord.present).filter(
    (variable) => !variable.dataBacked && highestNumber(variable) !== null,
  );
  const numbers = counters.map(({ name, value }) => `${name} ${value}`).join(', ');
  return numbers && `${numbers} may have printed before. The Data tab returns to the highest number.`;
};

const textOf = (value: unknown): string => String(value ?? '').replaceAll('\n', ' ');

/** Conditions look through the whole list. */
const isShownRowListed = createSelector(
  [
    ({ labelConfig }: AppStateRecord): string | null => labelConfig.printerConfig[PRINTER_ROWS],
    ({ dataImport }: AppStateRecord) => dataImport,
    valuesLocale,
  ],
  (text, list, locale): boolean => queueForRowString(text, list, locale).has(list.selectedRow + 1),
);

const rules: readonly Rule[] = [
  standInNote,
  missingTarget,
  misfit,
  lostText,
  emptyList,
  copiesWithoutColumn,
  missingColumns,
  typedOverRow,
  repeatedNumbers,
];
