import { baseName } from '../../lib/paths';
import type { Values } from '../../lib/values';
import type { AppSavedRecord, ImportRecord, VariableRecord } from '../records';
import { counterOfOldDesign, withoutCount } from '../serialNumbers';
import { CALC_COUNTER_KEY, CALC_NEXT_KEY, isCounter } from '../variableKinds';
import { mapVariables } from '../variableUpkeep';

export interface MendedDesign {
  readonly design: AppSavedRecord;
  /** What the file holds in a form that nothing can show, each as a part of a sentence. */
  readonly damage: readonly string[];
}

/** Brings names, columns and cells that are no texts into a form that the window can hold, and names them. */
export const mendDesign = (design: AppSavedRecord, openedPath: string): MendedDesign => {
  const { canvasRecord, dataImport } = design;
  // The same on each computer, wherever that has the folder.
  const path = design.path || baseName(openedPath);
  const mended = (variable: VariableRecord) => withCounterName(withNameAsText(variable), path);
  const damage = [...damagedNames(canvasRecord.variables), ...damagedData(dataImport)];
  return {
    design: {
      ...design,
      canvasRecord: mapVariables(canvasRecord, mended),
      dataImport: withTexts(dataImport),
    },
    damage,
  };
};

const isText = (value: unknown): value is string => typeof value === 'string';

/** The text of anything, with nothing lost. */
const textOf = (value: unknown): string => {
  if (value === null || value === undefined) return '';
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
};

const damagedNames = (variables: readonly VariableRecord[]): string[] =>
  variables.flatMap(({ name }: { readonly name: unknown }) =>
    isText(name) || name === null ? [] : [`the variable ${textOf(name)}`],
  );

const withNameAsText = (variable: VariableRecord): VariableRecord =>
  isText(variable.name) ? variable : { ...variable, name: textOf(variable.name) };

/** What an earlier version has printed counts, too. */
const withCounterName = (variable: VariableRecord, path: string): VariableRecord => {
  const { name, value, config } = variable;
  if (!isCounter(variable) || config[CALC_COUNTER_KEY]) return variable;
  const counter = { [CALC_COUNTER_KEY]: counterOfOldDesign(path, name), [CALC_NEXT_KEY]: value };
  return { ...variable, config: { ...config, ...counter } };
};

/** What is made of a template counts for itself, from where the template begins. */
export const withNewCounters = (design: AppSavedRecord): AppSavedRecord => {
  const renewed = (variable: VariableRecord) =>
    isCounter(variable) ? { ...variable, config: withoutCount(variable.config) } : variable;
  return { ...design, canvasRecord: mapVariables(design.canvasRecord, renewed) };
};

const damagedData = ({ header, data }: ImportRecord): string[] => [
  ...header.flatMap((title, i) => (isText(title) ? [] : [`column ${i + 1} of the data`])),
  ...data.flatMap((row, i) => (row ? [] : [`row ${i + 1} of the data`])),
];

/** Numbers in the cells are what other programs write: they count as their texts. */
const withTexts = (dataImport: ImportRecord): ImportRecord => {
  const { header, data } = dataImport;
  return {
    ...dataImport,
    header: header.filter(isText),
    data: data.every(holdsTexts) ? data : data.map((row) => (holdsTexts(row) ? row : rowOfTexts(row))),
  };
};

const holdsTexts = (row: Values | null): boolean => {
  if (!row) return false;
  for (const title in row) if (!isText(row[title])) return false;
  return true;
};

const rowOfTexts = (row: Values | null): Record<string, string> =>
  Object.fromEntries(Object.entries(row ?? {}).map(([title, value]) => [title, textOf(value)]));
