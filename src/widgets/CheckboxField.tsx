import { Checkbox } from '@mantine/core';
import { useField } from './form/FormScope';

interface CheckboxFieldProps {
  readonly name: string;
  readonly label: string;
  readonly disabled?: boolean;
  /** What is stored when it is ticked and when not, if the setting is no plain yes or no. */
  readonly on?: unknown;
  readonly off?: unknown;
}

/** A yes or no of the form around it. */
export const CheckboxField = ({ name, label, disabled, on = true, off = false }: CheckboxFieldProps) => {
  const { value, change } = useField(name);
  const isOn = Boolean(value);
  return (
    <Checkbox label={label} checked={isOn} disabled={disabled} onChange={() => change(isOn ? off : on)} />
  );
};
