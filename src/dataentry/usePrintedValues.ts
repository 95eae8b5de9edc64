import { useEffect, useState } from 'react';
import type { CanvasRecord, VariableRecord } from '../model/records';
import { variableRecordToCompoundName } from '../model/references';
import type { GetState } from '../model/store';
import { KIND_PREFIX_CALC, KIND_PREFIX_DATE, KIND_PREFIX_WEIGHT } from '../model/variableKinds';
import { noteOf, refusalOf } from '../variables/refusals';
import { labelContent, type PrintedValues } from '../variables/valueMap';
import { useAppState, useAppStore } from '../widgets/appStore';

/** Many fields ask at once. */
let newest: { readonly record: CanvasRecord; readonly values: Promise<PrintedValues> } | null = null;

const valuesOf = (record: CanvasRecord, getState: GetState): Promise<PrintedValues> => {
  if (newest?.record === record) return newest.values;
  newest = { record, values: labelContent(getState()).then(({ values }) => values) };
  return newest.values;
};

/** What all variables print for the shown row, by compound name; null until that is known. */
export const usePrintedValues = (): PrintedValues | null => {
  const { getState } = useAppStore();
  const record = useAppState(({ canvasRecord }) => canvasRecord.present);
  const [values, setValues] = useState<PrintedValues | null>(null);
  useEffect(() => {
    let isCurrent = true;
    const show = (read: PrintedValues) => isCurrent && setValues(read);
    valuesOf(record, getState).then(show, (error) => console.error('usePrintedValues:', error));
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
