import {
  KIND_PREFIX_KV,
  KIND_PREFIX_LOOKUP,
  LOOKUP_INPUT_1_CASE_SENSITIVE,
  LOOKUP_INPUT_1_KEY,
  LOOKUP_INPUT_1_SUBSTRING,
  LOOKUP_KV_KEY,
} from '../../model/variableKinds';
import type { VariableEditorProps } from '../variableEditor';
import styles from './editors.module.css';
import { SettingCheck, SettingText } from './SettingFields';
import { VariableChoice } from './VariableChoice';

/** Takes its text from the table of a key/value variable. */
export const VariableLookup = ({ config, change }: VariableEditorProps) => (
  <div className={styles.column}>
    <p className="help-text">
      Select a Key/Value variable and a Key-lookup input variable. This variable will load the associated
      Value.
    </p>
    <VariableChoice
      caption="Key/Value Variable"
      chosen={config[LOOKUP_KV_KEY]}
      isOffered={({ kind }) => kind === KIND_PREFIX_KV}
      onChoose={(name) => change(LOOKUP_KV_KEY, name)}
    />
    <VariableChoice
      caption="Input Variable (Key Lookup)"
      chosen={config[LOOKUP_INPUT_1_KEY]}
      isOffered={({ kind }) => kind !== KIND_PREFIX_KV && kind !== KIND_PREFIX_LOOKUP}
      onChoose={(name) => change(LOOKUP_INPUT_1_KEY, name)}
    />
    <SettingCheck name={LOOKUP_INPUT_1_CASE_SENSITIVE} label="Case Sensitive" />
    <SettingText name={LOOKUP_INPUT_1_SUBSTRING} label="Substring" placeholder="1, 2, 3" />
  </div>
);
