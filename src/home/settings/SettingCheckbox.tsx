import { Checkbox } from '@mantine/core';
import { setSetting } from '../../actions/window/settings';
import type { SettingsRecord } from '../../model/records';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';

interface SettingCheckboxProps<Key extends keyof SettingsRecord> {
  readonly of: Key;
  readonly label: string;
  readonly hint?: string;
  /** What is stored when it is ticked and when not, if the setting is no plain yes or no. */
  readonly on?: SettingsRecord[Key];
  readonly off?: SettingsRecord[Key];
}

/** A checkbox for one setting. */
export const SettingCheckbox = <Key extends keyof SettingsRecord>({
  of: key,
  label,
  hint,
  on = true as SettingsRecord[Key],
  off = false as SettingsRecord[Key],
}: SettingCheckboxProps<Key>) => {
  const value = useAppState(({ settings }) => settings[key]);
  const { dispatch } = useAppStore();
  const checkbox = (
    <div style={{ width: 'fit-content' }}>
      <Checkbox
        label={label}
        checked={Boolean(value)}
        onChange={() => dispatch(setSetting(key, value ? off : on))}
      />
    </div>
  );
  return hint ? <OrvPopper content={hint}>{checkbox}</OrvPopper> : checkbox;
};
