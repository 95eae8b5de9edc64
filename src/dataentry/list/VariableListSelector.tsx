/*
 * Offers a list variable's options in a dropdown and writes the chosen one into the variable's
 * field, showing a prompt while that is empty.
 */
import type { VariableRecord } from '../../model/records';
import { LIST_OPTIONS_KEY, LIST_OPTIONS_VALUE_KEY } from '../../model/variableKinds';
import type { Field } from '../../widgets/form/FormScope';
import { ListField } from '../../widgets/ListField';

interface VariableListSelectorProps {
  readonly variable: VariableRecord;
  readonly field: Field;
  readonly disabled?: boolean;
}

/** Chooses the value of a list variable among its options. */
export const VariableListSelector = ({ variable, field, disabled }: VariableListSelectorProps) => (
  <ListField
    face={field.value || 'Enter text...'}
    current={field.value}
    entries={optionsOf(variable).map((option) => ({ value: option, text: option }))}
    onChoose={field.change}
    disabled={disabled}
    isPlain
  />
);

/**
 * A variable without stored options gives an empty list.
 */
const optionsOf = ({ config }: VariableRecord): string[] => {
  const options: readonly { readonly [LIST_OPTIONS_VALUE_KEY]?: unknown }[] = config[LIST_OPTIONS_KEY] ?? [];
  // The field holds text, so each option becomes a string: ['S', 'M'] turns into 'S M', 5 into
  // '5', and a missing value into ''.
  return options.map(({ [LIST_OPTIONS_VALUE_KEY]: value }) =>
    Array.isArray(value) ? value.join(' ') : String(value ?? ''),
  );
};
