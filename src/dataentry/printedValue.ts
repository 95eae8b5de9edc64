import { useEffect, useState } from 'react';
import type { VariableRecord } from '../model/records';
import { variableRecordToCompoundName } from '../model/references';
import { prepareVariables } from '../variables/libraries';
import { multipassVariableValueMap } from '../variables/valueMap';
import { useAppState, useAppStore } from '../widgets/appStore';

/** What a variable prints for the shown row; null until that is known. */
export const usePrintedValue = (variable: VariableRecord): string | null => {
  const { getState } = useAppStore();
  const record = useAppState(({ canvasRecord }) => canvasRecord.present);
  const [printed, setPrinted] = useState<string | null>(null);
  const name = variableRecordToCompoundName(variable);
  // biome-ignore lint/correctness/useExhaustiveDependencies: any variable of the record may be a part of the value
  useEffect(() => {
    let isCurrent = true;
    const read = async () => {
      await prepareVariables(getState());
      if (isCurrent) setPrinted(multipassVariableValueMap(getState())[name] ?? '');
    };
    read().catch((error) => console.error('usePrintedValue:', error));
    return () => {
      isCurrent = false;
    };
  }, [record, name, getState]);
  return printed;
};
