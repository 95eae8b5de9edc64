import {
  DECIMAL_ALT_CHAR,
  FORMAT_MAX_LENGTH_KEY,
  FORMAT_MAX_LENGTH_RIGHT_KEY,
  FORMAT_ONLY_ALPHANUMERIC_KEY,
  FORMAT_SPLIT_INDEX,
  FORMAT_SPLIT_STRING,
  FORMAT_TEXT_PREFIX,
  FORMAT_TEXT_PREFIX_SUPERSCRIPT,
  HIDE_DECIMAL,
  HIDE_ON_FORM_KEY,
  PRECISION_KEY,
  SUPERSCRIPT_PAD_KEY,
  TRAILING_PAD_KEY,
  UNDERLINE_PAD_KEY,
} from '../../model/variableKinds';
import type { VariableEditorProps } from '../variableEditor';
import styles from './editors.module.css';
import { SettingCheck, SettingText } from './SettingFields';
import { partNumber, upTo99 } from './settingTexts';
import { VariablePadLeft } from './VariablePadLeft';

/** How a text or a number is shaped before it prints. */
export const VariableFormat = ({ config }: Pick<VariableEditorProps, 'config'>) => (
  <div className={styles.columns}>
    <div className={styles.column}>
      <div className="section-heading">Format</div>
      <SettingText name={FORMAT_TEXT_PREFIX} label="Prefix" placeholder="Currency" />
      <div className={styles.indented}>
        <SettingCheck name={FORMAT_TEXT_PREFIX_SUPERSCRIPT} label="Superscript" />
      </div>
      <SettingText
        name={FORMAT_MAX_LENGTH_KEY}
        label="Max Length"
        placeholder="Enter number..."
        // 0 is no limit.
        read={(text) => upTo99(text) || null}
      />
      <div className={styles.indented}>
        <SettingCheck name={FORMAT_MAX_LENGTH_RIGHT_KEY} label="Count from the right" />
      </div>
      <SettingCheck name={FORMAT_ONLY_ALPHANUMERIC_KEY} label="Only letters and numbers" />
      <SettingCheck name={HIDE_ON_FORM_KEY} label="Hide on Form" />
    </div>
    <div className={styles.column}>
      <div className="section-heading">Numbers</div>
      <SettingText
        name={PRECISION_KEY}
        label="Precision"
        placeholder="Enter number..."
        read={upTo99}
        missing={0}
      />
      <div className={styles.indented}>
        <SettingCheck name={SUPERSCRIPT_PAD_KEY} label="Superscript" />
        <SettingCheck name={UNDERLINE_PAD_KEY} label="Underline" />
        {(config[SUPERSCRIPT_PAD_KEY] || config[UNDERLINE_PAD_KEY]) && (
          <SettingCheck name={HIDE_DECIMAL} label="Hide decimal" />
        )}
      </div>
      <SettingText
        name={DECIMAL_ALT_CHAR}
        label="Decimal"
        placeholder=". or ,"
        read={(text) => text || null}
      />
      <SettingCheck name={TRAILING_PAD_KEY} label="Pad with trailing zeros" />
    </div>
    <div className={styles.column}>
      <div className="section-heading">Encoding</div>
      <VariablePadLeft />
    </div>
    <div className={styles.column}>
      <div className="section-heading">Decoding</div>
      <SettingText name={FORMAT_SPLIT_STRING} label="Split On" placeholder="ABC" />
      <SettingText
        name={FORMAT_SPLIT_INDEX}
        label="Split Part"
        placeholder="Number (negative counts from the right)"
        read={partNumber}
      />
    </div>
  </div>
);
