import { FORMAT_PAD_LEFT_CHAR_KEY, FORMAT_PAD_LENGTH_KEY } from '../../model/variableKinds';
import { SettingText } from './SettingFields';
import { oneCharacter, twoDigits } from './settingTexts';

/** Fills a text up at its left. */
export const VariablePadLeft = () => (
  <>
    <SettingText name={FORMAT_PAD_LEFT_CHAR_KEY} label="Pad (Left)" placeholder="ABC" read={oneCharacter} />
    <SettingText
      name={FORMAT_PAD_LENGTH_KEY}
      label="Total Pad Length"
      placeholder="Number"
      read={twoDigits}
    />
  </>
);
