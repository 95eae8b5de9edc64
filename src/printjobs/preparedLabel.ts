import { mergeVariables, stateForRow, withValues } from '../actions/variables/variableValues';
import type { Values } from '../lib/values';
import type { AppStateRecord, CanvasRecord } from '../model/records';
import { variableRecordsToSimpleJS } from '../model/references';
import { KIND_PREFIX_SYS } from '../model/variableKinds';
import { type LabelContent, labelContent } from '../variables/valueMap';
import { advancedCounters, shownSystemValues, systemValues } from './counters';
import { withGivenValues } from './givenValues';
import { type LabelOfPrint, SHOWN_ROW } from './plan';
import type { WantedLabels } from './print';

export interface PreparedLabel {
  readonly label: LabelOfPrint;
  /** The design that it was prepared from. */
  readonly design: CanvasRecord;
  readonly content: LabelContent;
  /** What its variables print, with all else that the job tells of its label. */
  readonly variables: Values;
  /** The design for the label after this one: its counters have advanced. */
  readonly nextDesign: CanvasRecord;
}

/** Works out all values of a label. `print` holds the design with its counters as this label prints them. */
export const prepareLabel = async (
  print: AppStateRecord,
  wanted: WantedLabels,
  label: LabelOfPrint,
): Promise<PreparedLabel> => {
  const design = print.canvasRecord.present;
  const counters = shownSystemValues(design.variables, label);
  const content = await labelContent(withValues(withValuesOf(label, wanted, print), counters));
  return {
    label,
    design,
    content,
    variables: {
      ...variableRecordsToSimpleJS(design.variables),
      ...withKind(systemValues(label)),
      ...label.data,
      ...content.values,
    },
    nextDesign: mergeVariables(design, advancedCounters(design, label, label.given)),
  };
};

const withValuesOf = (
  { source, refusal }: LabelOfPrint,
  { values }: WantedLabels,
  design: AppStateRecord,
): AppStateRecord => {
  if (refusal) throw refusal;
  if (values) return withGivenValues(design, values, source);
  return source === SHOWN_ROW ? design : stateForRow(design, source);
};

const withKind = (values: Values): Values =>
  Object.fromEntries(Object.entries(values).map(([name, value]) => [`${KIND_PREFIX_SYS}:${name}`, value]));
