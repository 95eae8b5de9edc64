import { dateOrder } from '../../lib/dateOrder';
import { readNumber } from '../../lib/readNumber';
import { isEqual, type Values } from '../../lib/values';
import { MOCK_TARGET_PRINTER } from '../../model/constants';
import { getOpenFile, type Moment } from '../../model/openFile';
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
// the window as it is now, and the newer file. What one side alone has changed holds. Each has the values of his own label
// and its copies, saved or not: those of the colleague were for another patient.

const changedHere = (known: Values, here: Values): Values =>
  Object.fromEntries(Object.entries(here).filter(([key, value]) => !isEqual(value, known[key])));

/** What the window holds for the moment: it goes along to the newer version, and is no reason to keep the old one. */
export const momentOf = (
  { saved, labelConfig, canvasRecord }: AppStateRecord,
  newer: AppSavedRecord,
): Moment => {
  const { opened } = getOpenFile();
  // Everybody counts on from a number that was saved, and prints where the design does.
  const counters = saved!.canvasRecord.variables.filter(isCalculated);
  const target = { [MOCK_TARGET_PRINTER]: momentSettings(saved!.labelConfig)[MOCK_TARGET_PRINTER] };
  // A column that fills a variable from now on does so here, too.
  const typedThere = newer.canvasRecord.variables.filter(isTyped).map(({ name }) => name);
  const typedHere = canvasRecord.present.variables.filter(({ name }) => typedThere.includes(name));
  return {
    values: changedHere({ ...opened?.values, ...typedValues(counters) }, typedValues(typedHere)),
    printerConfig: changedHere({ ...opened?.printerConfig, ...target }, momentSettings(labelConfig)),
  };
};

/** What a version has brought for the moment into a window that holds this already. */
export const openedMoment = ({ canvasRecord, labelConfig }: AppSavedRecord, held?: Moment): Moment => ({
  values: without(typedValues(canvasRecord.variables.filter((one) => !isCalculated(one))), held?.values),
  printerConfig: without(momentSettings(labelConfig), held?.printerConfig),
});

const without = (values: Values, others: Values = {}): Values =>
  Object.fromEntries(Object.entries(values).filter(([key]) => !Object.hasOwn(others, key)));

const isCalculated = ({ kind }: VariableRecord): boolean => kind === KIND_PREFIX_CALC;

/** Whether the newer version would take work of this window away. */
export const hasOwnWork = (state: AppStateRecord, newer: AppSavedRecord): boolean => {
  const { saved, labelConfig, live, printLog, dataImport } = state;
  if (!saved) return true;
  const { present } = state.canvasRecord;
  return (
    present.stateUuid !== saved.canvasRecord.stateUuid ||
    !isEqual(setUp(present.variables), setUp(saved.canvasRecord.variables)) ||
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

/** Its value doesn't come from a data row, a scale or the program. */
const isTyped = ({ dataBacked, kind, config }: VariableRecord): boolean =>
  !dataBacked && !workedOut.includes(kind) && !config[SCALE_DEVICE_KEY];

/** The program also knows how far counters have come. */
const typedValues = (variables: readonly VariableRecord[]): Values =>
  Object.fromEntries(
    variables
      .filter(isTyped)
      .filter(({ config, value }) => !config[CALC_COUNTER_KEY] || config[CALC_NEXT_KEY] !== value)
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
