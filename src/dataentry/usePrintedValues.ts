import { useEffect, useState } from 'react';
import { appStateWithCanvas } from '../model/designFile';
import type { VariableRecord } from '../model/records';
import { variableRecordToCompoundName } from '../model/references';
import { KIND_PREFIX_CALC, KIND_PREFIX_DATE, KIND_PREFIX_WEIGHT } from '../model/variableKinds';
import { noteOf, refusalOf } from '../variables/refusals';
import { type LabelContent, type PrintedValues, shownContent } from '../variables/valueMap';
import { useAppState, useAppStore } from '../widgets/appStore';

/** What all variables print for the shown row, by compound name; null until that is known. */
export const usePrintedValues = (): PrintedValues | null => {
  const { getState } = useAppStore();
  const record = useAppState(({ canvasRecord }) => canvasRecord.present);
  const [values, setValues] = useState<PrintedValues | null>(null);
  useEffect(() => {
    let isCurrent = true;
    const show = (label: LabelContent) => isCurrent && setValues(label.values);
    shownContent(appStateWithCanvas(getState(), record)).then(show, (error) =>
      console.error('usePrintedValues:', error),
    );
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

/** Kinds whose texts must be read before they print. */
export const isRead = ({ kind }: VariableRecord): boolean =>
  [KIND_PREFIX_CALC, KIND_PREFIX_DATE, KIND_PREFIX_WEIGHT].includes(kind ?? '');

/** Why the variable's value can't print, or what somebody may not expect of it; null where nothing is to say. */
export const useRefusal = (
  variable: VariableRecord,
): { readonly text: string; readonly prints: boolean } | null => {
  const { getState } = useAppStore();
  const values = usePrintedValues();
  const refusal = values && refusalOf(variableRecordToCompoundName(variable), getState(), values);
  const text = refusal ?? (values && noteOf(variable, values));
  return text ? { text, prints: !refusal } : null;
};
