import type { Values } from '../lib/values';
import type { CanvasRecord, VariableRecord } from '../model/records';
import { variableRecordToCompoundName } from '../model/references';
import {
  CALC_AUTO_PAD_KEY,
  CALC_IGNORE_COPIES_KEY,
  CALC_USER_VALUE_KEY,
  defaultConfigForKind,
  isCounter,
  KIND_PREFIX_CALC,
  KIND_PREFIX_SYS,
  SYS_COPIES,
  SYS_COPY,
  SYS_ROW,
  SYS_ROWS,
  SYS_SET,
  SYS_SETS,
} from '../model/variableKinds';
import { calcAddTwoNumbersToString } from '../variables/calculation';

/** Where a label stands in its print, counted from 1. */
export interface PlaceInPrint {
  readonly copy: number;
  readonly copies: number;
  /** "NA" for a label with the values of a program. */
  readonly row: number | 'NA';
  readonly rows: number | 'NA';
  readonly set: number;
  readonly sets: number;
}

/** The system counters by variable name. */
export const systemValues = (place: PlaceInPrint): Values => ({
  [SYS_COPY]: place.copy,
  [SYS_COPIES]: place.copies,
  [SYS_ROW]: place.row,
  [SYS_ROWS]: place.rows,
  [SYS_SET]: place.set,
  [SYS_SETS]: place.sets,
});

const systemNames = [SYS_COPY, SYS_COPIES, SYS_ROW, SYS_ROWS, SYS_SET, SYS_SETS];

/** Whether every copy must be rendered for itself. */
export const differsByCopy = (variables: readonly VariableRecord[]): boolean =>
  variables.some(
    (variable) => isCounter(variable) || (isSystem(variable) && systemNames.includes(variable.name)),
  );

/** The texts of the design's system variables on one label. Their own formats shape them when they print. */
export const shownSystemValues = (variables: readonly VariableRecord[], place: PlaceInPrint): Values => {
  const values = systemValues(place);
  const shown = variables.filter((variable) => isSystem(variable) && variable.name in values);
  return Object.fromEntries(shown.map(({ name }) => [name, String(values[name])]));
};

/** A value that the label has from a row or another program, null for the design's own. */
export const givenValue = (variable: VariableRecord, given: Values): string | null => {
  const name = [variableRecordToCompoundName(variable), variable.name].find((key) =>
    Object.hasOwn(given, key),
  );
  return name === undefined ? null : (given[name] ?? null);
};

/** Whether a counter goes on behind the label at that place. */
export const isCounted = (config: Values, { copy, copies }: PlaceInPrint): boolean =>
  !config[CALC_IGNORE_COPIES_KEY] || copy === copies;

export const stepOf = (config: Values): string | number => {
  const given = config[CALC_USER_VALUE_KEY];
  return String(given ?? '').trim() === '' ? 1 : given;
};

/** One that no label shows for the moment stays where it is. */
export const countersOf = ({ variables }: CanvasRecord): readonly VariableRecord[] =>
  variables.filter((variable) => variable.inUse && isCounter(variable));

/** The new values of the counters once the label at that place is rendered. One that was given a number stays. */
export const advancedCounters = (design: CanvasRecord, place: PlaceInPrint, given: Values): Values => {
  const advanced: Record<string, string> = {};
  for (const variable of countersOf(design)) {
    const config = settingsOf(variable);
    if (!isCounted(config, place) || givenValue(variable, given) !== null) continue;
    const current = String(variable.value ?? '');
    const next = calcAddTwoNumbersToString(stepOf(config), current, config[CALC_AUTO_PAD_KEY]);
    if (next !== null) advanced[variable.name] = next;
  }
  return advanced;
};

const isSystem = ({ kind }: VariableRecord): boolean => kind === KIND_PREFIX_SYS;

export const settingsOf = ({ config }: VariableRecord): Values => ({
  ...defaultConfigForKind(KIND_PREFIX_CALC),
  ...config,
});
