import { mergeVariables } from '../actions/variables/variableValues';
import type { Values } from '../lib/values';
import type { CanvasRecord, VariableRecord } from '../model/records';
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

/** Where a label stands in its print. Rows are "NA" when it has no data row. */
export interface Place {
  readonly copy: number;
  readonly copies: number;
  readonly row: number | string;
  readonly rows: number | string;
  readonly set: number;
  readonly sets: number;
}

/** The system counters by variable name. */
export const systemValues = (place: Place): Values => ({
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
export const shownSystemValues = (variables: readonly VariableRecord[], place: Place): Values => {
  const values = systemValues(place);
  const shown = variables.filter((variable) => isSystem(variable) && variable.name in values);
  return Object.fromEntries(shown.map(({ name }) => [name, String(values[name])]));
};

/** The new values of the counters once the label at that place is rendered. */
export const advancedCounters = ({ variables }: CanvasRecord, { copy, copies }: Place): Values => {
  const advanced: Record<string, string> = {};
  for (const variable of variables.filter(isCounter)) {
    const config = settingsOf(variable);
    if (config[CALC_IGNORE_COPIES_KEY] && copy !== copies) continue;
    const given = config[CALC_USER_VALUE_KEY];
    const step = String(given ?? '').trim() === '' ? 1 : given;
    const current = String(variable.value ?? '');
    const next = calcAddTwoNumbersToString(step, current, config[CALC_AUTO_PAD_KEY]);
    if (next !== null) advanced[variable.name] = next;
  }
  return advanced;
};

/** The counters' values once the labels at all these places are rendered. */
export const countersAfter = (design: CanvasRecord, places: readonly Place[]): Values => {
  const counters = design.variables.filter(isCounter);
  if (counters.length === 0) return {};
  const count = (reached: CanvasRecord, place: Place) =>
    mergeVariables(reached, advancedCounters(reached, place));
  const { variables } = places.reduce(count, { ...design, variables: counters });
  return Object.fromEntries(variables.map(({ name, value }) => [name, value]));
};

const isSystem = ({ kind }: VariableRecord): boolean => kind === KIND_PREFIX_SYS;

const settingsOf = ({ config }: VariableRecord): Values => ({
  ...defaultConfigForKind(KIND_PREFIX_CALC),
  ...config,
});
