import { mergeVariables } from '../actions/variables/variableValues';
import { RESOURCE_TABLE } from '../import/dataSource';
import { PLAIN } from '../lib/readNumber';
import type { Values } from '../lib/values';
import { appStateWithCanvas } from '../model/designFile';
import type { AppStateRecord } from '../model/records';
import { WEIGHT_PLAIN_VALUE } from '../model/variableKinds';
import { localeOfTexts } from '../variables/columnNumbers';
import { valuesLocale } from '../variables/valuesLocale';
import { NotPrintable } from './plan';
import { unclearNumber } from './unclearNumbers';

/**
 * The design with the values of one of the labels that another program gives. What it leaves out is as in the design, and
 * blank where it comes from a list: its rows are somebody else's.
 */
export const withGivenValues = (
  state: AppStateRecord,
  maps: readonly Values[],
  source: number,
): AppStateRecord => withGiven(withoutRow(state), maps, source);

const withoutRow = (state: AppStateRecord): AppStateRecord => {
  const { dataImport, canvasRecord } = state;
  const { data, dataSource } = dataImport;
  // A table begins with the design's own values as its only row.
  if (dataSource?.resource === RESOURCE_TABLE && data.length === 1) return state;
  const { present } = canvasRecord;
  const variables = present.variables.map((variable) =>
    variable.dataBacked ? { ...variable, value: '' } : variable,
  );
  return appStateWithCanvas(
    { ...state, dataImport: { ...dataImport, selectedRow: -1 } },
    { ...present, variables },
  );
};

/** Whoever writes 4.99 means no thousand by 1.250, whatever the design's language. */
const withGiven = (state: AppStateRecord, maps: readonly Values[], source: number): AppStateRecord => {
  const given = maps[source]!;
  const merged = mergeVariables(state.canvasRecord.present, given);
  const own = Object.entries(given).filter(([name]) => localeOfTexts(name, maps, true) === null);
  const unclear = unclearNumber(merged, Object.fromEntries(own), valuesLocale(state));
  if (unclear) throw new NotPrintable(unclear);
  const variables = merged.variables.map((variable) => {
    const { name, value, config } = variable;
    const isPlain = typeof given[name] === 'string' && localeOfTexts(name, maps, true) === PLAIN;
    return isPlain ? { ...variable, config: { ...config, [WEIGHT_PLAIN_VALUE]: value } } : variable;
  });
  return appStateWithCanvas(state, { ...merged, variables });
};
