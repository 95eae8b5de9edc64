import { useEffect, useState } from 'react';
import type { VariableRecord } from '../model/records';
import { variableRecordToCompoundName } from '../model/references';
import { prepareVariables } from '../variables/libraries';
import { multipassVariableValueMap, type PrintedValues } from '../variables/valueMap';
import { useAppState, useAppStore } from '../widgets/appStore';

/** What all variables print for the shown row, by compound name; null until that is known. */
export const usePrintedValues = (): PrintedValues | null => {
  const { getState } = useAppStore();
  const record = useAppState(({ canvasRecord }) => canvasRecord.present);
  const [values, setValues] = useState<PrintedValues | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the values are those of the record
  useEffect(() => {
    let isCurrent = true;
    const read = async () => {
      await prepareVariables(getState());
      if (isCurrent) setValues(multipassVariableValueMap(getState()));
    };
    read().catch((error) => console.error('usePrintedValues:', error));
    return () => {
      isCurrent = false;
    };
  }, [record, getState]);
  return values;
};

/** What a variable prints for the shown row; null until that is known. */
export const usePrintedValue = (variable: VariableRecord): string | null => {
  const values = usePrintedValues();
  return values && (values[variableRecordToCompoundName(variable)] ?? '');
};
