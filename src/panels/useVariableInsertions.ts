import { useMemo } from 'react';
import { columnTitle } from '../import/columnTitles';
import { variableRecordToCompoundName } from '../model/references';
import { useAppState, useVariables } from '../widgets/appStore';
import type { Insertion } from '../widgets/InsertMenu';

/** The design's variables, to be put into a text. Nobody knows columns such as COL_B by their letters alone. */
export const useVariableInsertions = (): readonly Insertion[] => {
  const variables = useVariables();
  const dataImport = useAppState((state) => state.dataImport);
  return useMemo(
    () =>
      variables.map((variable) => {
        const name = variableRecordToCompoundName(variable);
        const title = columnTitle(dataImport, variable.name);
        return { text: title ? `${name} · ${title}` : name, value: `{${name}}` };
      }),
    [variables, dataImport],
  );
};
