import { savedValue } from '../actions/variables/variableValues';
import type { Values } from '../lib/values';
import { ELEMENT_BARCODE } from '../model/constants';
import { appStateWithCanvas } from '../model/designFile';
import type { AppStateRecord, VariableRecord } from '../model/records';
import { variableNamesFromString } from '../model/references';
import { isCounter, SCALE_DEVICE_KEY } from '../model/variableKinds';
import { MAY_STAY_BLANK } from '../render/kinds/barcode';

/**
 * The design for the label of a program, which says what is on it. What it leaves out is as in the design's file, and
 * blank where it comes from data rows: the window may show another patient or article. Counters and scales go on.
 */
export const asSaved = (state: AppStateRecord): AppStateRecord => {
  const { scales, dataImport, canvasRecord } = state;
  const { present } = canvasRecord;
  const isMeasured = ({ config }: VariableRecord) => scales.some(({ id }) => id === config[SCALE_DEVICE_KEY]);
  const variables = present.variables.map((variable) => {
    if (variable.dataBacked) return { ...variable, value: '' };
    if (isCounter(variable) || isMeasured(variable)) return variable;
    return { ...variable, value: savedValue(state, variable) };
  });
  return appStateWithCanvas(
    { ...state, dataImport: { ...dataImport, selectedRow: -1 } },
    { ...present, variables },
  );
};

/** Barcodes of which the program says nothing may be missing. One that it gives a wrong text fails. */
export const leavingBlank = (state: AppStateRecord, given: Values): AppStateRecord => {
  const { present } = state.canvasRecord;
  const isGiven = (reference: string) => Object.hasOwn(given, reference.slice(reference.indexOf(':') + 1));
  const objects = present.objects.map((object) => {
    const { type, config } = object;
    if (type !== ELEMENT_BARCODE || variableNamesFromString(config.text).some(isGiven)) return object;
    return { ...object, config: { ...config, [MAY_STAY_BLANK]: true } };
  });
  return appStateWithCanvas(state, { ...present, objects });
};
