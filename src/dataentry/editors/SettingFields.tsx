import { Checkbox } from '@mantine/core';
import type { ReactNode } from 'react';
import { useField } from '../../widgets/form/FormScope';
import { LabeledInput } from '../../widgets/LabeledInput';

interface SettingTextProps {
  /** The setting's key. */
  readonly name: string;
  readonly label: string;
  readonly placeholder?: string;
  /** What is stored of what is typed. */
  readonly read?: (text: string) => unknown;
  /** What a setting shows that isn't there. */
  readonly missing?: string | number;
}

/** A setting of the variable whose editor is open, as a text. */
export const SettingText = ({
  name,
  label,
  placeholder,
  read = (text) => text,
  missing = '',
}: SettingTextProps) => {
  const { value, change } = useField(name);
  return (
    <LabeledInput
      leftLabel={label}
      placeholder={placeholder}
      value={value ?? missing}
      onFocus={({ currentTarget }) => currentTarget.select()}
      onChange={({ currentTarget }) => change(read(currentTarget.value))}
    />
  );
};

interface SettingCheckProps {
  readonly name: string;
  readonly label: ReactNode;
  /** Whether it is ticked while the setting isn't there. */
  readonly missing?: boolean;
}

export const SettingCheck = ({ name, label, missing = false }: SettingCheckProps) => {
  const { value, change } = useField(name);
  return (
    <Checkbox
      label={label}
      checked={Boolean(value ?? missing)}
      onChange={({ currentTarget }) => change(currentTarget.checked)}
    />
  );
};
