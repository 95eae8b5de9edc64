import { dateOrder } from '../../lib/dateOrder';
import { readNumber } from '../../lib/readNumber';
import { isEqual, type Values } from '../../lib/values';
import type { AppSavedRecord, AppStateRecord, ImportRecord, VariableRecord } from '../../model/records';
import { withoutCount } from '../../model/serialNumbers';
import {
  CALC_COUNTER_KEY,
  CALC_NEXT_KEY,
  KIND_PREFIX_CALC,
  KIND_PREFIX_SCRIPT,
  KIND_PREFIX_SYS,
  SCALE_DEVICE_KEY,
  TYPED_ELSEWHERE_KEY,
} from '../../model/variableKinds';
import { valuesLocale } from '../../variables/valuesLocale';
import { momentSettings, withoutMomentSettings } from '../label/momentSettings';
import { isSameLabelConfig } from '../record/unsavedChanges';

// What becomes of a window when a colleague has saved its design. Three versions count: the file as the window knows it,
// the window as it is now, and the newer file. What one side alone has changed holds.

/** What the window holds for the moment: it goes along to the newer version, and is no reason to keep the old one. */
export interface Moment {
  /** What was typed or printed since, by the variable's name. */
  readonly values: Values;
  readonly printerConfig: Values;
}

/** Those of the changes that nobody else has made, too. */
const changedHere = (known: Values, here: Values, newer: Values): Values =>
  Object.fromEntries(
    Object.entries(here).filter(
      ([key, value]) => !isEqual(value, known[key]) && isEqual(newer[key], known[key]),
    ),
  );

export const momentOf = (state: AppStateRecord, newer: AppSavedRecord): Moment => {
  const saved = state.saved!;
  return {
    values: changedHere(
      typedValues(saved.canvasRecord.variables),
      typedValues(state.canvasRecord.present.variables),
      typedValues(newer.canvasRecord.variables),
    ),
    printerConfig: changedHere(
      momentSettings(saved.labelConfig),
      momentSettings(state.labelConfig),
      momentSettings(newer.labelConfig),
    ),
  };
};

/** Whether the newer version would take work of this window away. */
export const hasOwnWork = (state: AppStateRecord, newer: AppSavedRecord): boolean => {
  const { saved, labelConfig, live, printLog, dataImport } = state;
  if (!saved) return true;
  const { present } = state.canvasRecord;
  return (
    present.stateUuid !== saved.canvasRecord.stateUuid ||
    !isEqual(setUp(present.variables), setUp(saved.canvasRecord.variables)) ||
    hasValueOfBoth(state, newer) ||
    hasValueReadOtherwise(state, newer) ||
    !isSameLabelConfig(withoutMomentSettings(labelConfig), withoutMomentSettings(saved.labelConfig)) ||
    !isEqual(live, saved.live) ||
    !isEqual({ ...printLog, editing: false }, { ...saved.printLog, editing: false }) ||
    dataImport.renderUid !== saved.dataImport.renderUid ||
    // Half a cell, or half a choice of rows, would stand in another list.
    ((dataImport.editing || dataImport.selecting) && !hasSameRows(saved.dataImport, newer.dataImport))
  );
};

/** Whether the design still has the rows that it had: then those count that were read here. */
export const hasSameRows = (known: ImportRecord, newer: ImportRecord): boolean =>
  known.renderUid === newer.renderUid &&
  known.dataSource?.resource === newer.dataSource?.resource &&
  known.dataSource?.config.path === newer.dataSource?.config.path &&
  known.dataSource?.id === newer.dataSource?.id;

/** Typed here, and typed otherwise there. Which of them is meant only people know. */
const hasValueOfBoth = (state: AppStateRecord, newer: AppSavedRecord): boolean => {
  const known = typedValues(state.saved!.canvasRecord.variables);
  const theirs = typedValues(newer.canvasRecord.variables);
  const here = typedValues(
    state.canvasRecord.present.variables.filter(({ kind }) => kind !== KIND_PREFIX_CALC),
  );
  return Object.entries(here).some(
    ([name, value]) => value !== known[name] && theirs[name] !== known[name] && value !== theirs[name],
  );
};

/** Typed here, and another day or number in the language in which the newer version is written. */
const hasValueReadOtherwise = (state: AppStateRecord, newer: AppSavedRecord): boolean => {
  const here = valuesLocale(state);
  const there = valuesLocale({ ...state, labelConfig: newer.labelConfig });
  if (here === there) return false;
  const hasOtherDates = dateOrder(here).order !== dateOrder(there).order;
  return Object.values(momentOf(state, newer).values)
    .map((value) => String(value ?? ''))
    .some(
      (text) =>
        readNumber(text, here).value !== readNumber(text, there).value ||
        (hasOtherDates && /^\s*\d\d?[/-]\d/.test(text)),
    );
};

const workedOut: readonly (string | null)[] = [KIND_PREFIX_SCRIPT, KIND_PREFIX_SYS];

/** The values that don't come from a data row, a scale or the program, which also knows how far counters have come. */
const typedValues = (variables: readonly VariableRecord[]): Values =>
  Object.fromEntries(
    variables
      .filter(
        ({ dataBacked, kind, config, value }) =>
          !dataBacked &&
          !workedOut.includes(kind) &&
          !config[SCALE_DEVICE_KEY] &&
          (!config[CALC_COUNTER_KEY] || config[CALC_NEXT_KEY] !== value),
      )
      .map(({ name, value }) => [name, value]),
  );

/** The variables as the user has set them up, whatever they hold. One that only a column brings is none of his. */
const setUp = (variables: readonly VariableRecord[]): Values =>
  Object.fromEntries(
    variables
      .filter(({ dataBacked, inUse }) => inUse || !dataBacked)
      .map(({ name, kind, config }) => {
        const { [TYPED_ELSEWHERE_KEY]: _, ...settings } = withoutCount(config);
        return [name, { kind, config: settings }];
      }),
  );
