/*
 * Renders the list from which an alias takes its source and writes the pick into the config
 * through `change`. The source is kept as a compound name, so the entries, the current choice and
 * the lookup of the displayed name use the same form.
 */
import { columnHeading } from '../../import/columnTitles';
import { variableMetaForCompoundName, variableRecordToCompoundName } from '../../model/references';
import {
  ALIAS_INPUT_1_KEY,
  KIND_PREFIX_ALIAS,
  KIND_PREFIX_KV,
  KIND_PREFIX_LOOKUP,
} from '../../model/variableKinds';
import { useAppState, useVariables } from '../../widgets/appStore';
import { ListField } from '../../widgets/ListField';
import type { VariableEditorProps } from '../variableEditor';

/**
 * Variables of these kinds are not offered as a source. As aliases are among them, an alias can be
 * pointed neither at itself nor at another alias from this list.
 */
const withoutText = [KIND_PREFIX_ALIAS, KIND_PREFIX_KV, KIND_PREFIX_LOOKUP];

/** Chooses the variable whose value an alias takes over. */
export const VariableAlias = ({ config, change }: VariableEditorProps) => {
  const variables = useVariables();
  const dataImport = useAppState((state) => state.dataImport);
  // A config without the key counts as null, which means that nothing is chosen yet.
  const chosen: string | null = config[ALIAS_INPUT_1_KEY] ?? null;
  return (
    <ListField
      isPlain
      face={variableMetaForCompoundName(chosen)?.displayName ?? 'Choose Variable'}
      current={chosen}
      entries={variables
        .filter(({ kind }) => !withoutText.includes(kind ?? ''))
        .map((variable) => ({
          value: variableRecordToCompoundName(variable),
          text: columnHeading(dataImport, variable.name),
        }))}
      onChoose={(name) => change(ALIAS_INPUT_1_KEY, name)}
    />
  );
};
