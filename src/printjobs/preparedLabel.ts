import { mergeVariables } from '../actions/variables/variableValues';
import type { Values } from '../lib/values';
import { appStateWithCanvas } from '../model/designFile';
import type { AppStateRecord, CanvasRecord } from '../model/records';
import { variableRecordsToSimpleJS } from '../model/references';
import { KIND_PREFIX_SYS } from '../model/variableKinds';
import { type LabelContent, labelContent } from '../variables/valueMap';
import { advancedCounters, type PlaceInPrint, shownSystemValues, systemValues } from './counters';
import type { PlannedLabel } from './plan';

/** Where the labels of a print have their values from. */
export interface LabelSource {
  readonly placeOf: (label: PlannedLabel) => PlaceInPrint;
  /** The design with the label's values. */
  readonly stateOf: (design: AppStateRecord, label: PlannedLabel) => AppStateRecord;
  readonly dataOf: (label: PlannedLabel) => Values;
  /** What the label has in place of the design's own values, by variable or column. */
  readonly givenTo: (label: PlannedLabel) => Values;
}

export interface PreparedLabel {
  readonly label: PlannedLabel;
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
  source: LabelSource,
  label: PlannedLabel,
): Promise<PreparedLabel> => {
  const design = print.canvasRecord.present;
  const place = source.placeOf(label);
  const withValues = source.stateOf(print, label);
  const counters = shownSystemValues(design.variables, place);
  const content = await labelContent(
    appStateWithCanvas(withValues, mergeVariables(withValues.canvasRecord.present, counters)),
  );
  return {
    label,
    design,
    content,
    variables: {
      ...variableRecordsToSimpleJS(design.variables),
      ...withKind(systemValues(place)),
      ...source.dataOf(label),
      ...content.values,
    },
    nextDesign: mergeVariables(design, advancedCounters(design, place, source.givenTo(label))),
  };
};

const withKind = (values: Values): Values =>
  Object.fromEntries(Object.entries(values).map(([name, value]) => [`${KIND_PREFIX_SYS}:${name}`, value]));
