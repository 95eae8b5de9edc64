import { Alert } from '@mantine/core';
import { referenceTo } from '../../model/references';
import { CALC_AUTO_PAD_KEY, CALC_IGNORE_COPIES_KEY, CALC_USER_VALUE_KEY } from '../../model/variableKinds';
import type { VariableEditorProps } from '../variableEditor';
import styles from './editors.module.css';
import { SettingCheck, SettingText } from './SettingFields';

/** A number that grows with each label. */
export const VariableCalcAdd = ({ variable }: Pick<VariableEditorProps, 'variable'>) => (
  <div className={styles.column}>
    <div className="section-heading">Increment</div>
    <SettingText name={CALC_USER_VALUE_KEY} label="Value to Add" placeholder="1" />
    <SettingCheck name={CALC_AUTO_PAD_KEY} label="Maintain leading zero padding" />
    <SettingCheck name={CALC_IGNORE_COPIES_KEY} label="Ignore copies (do not add)" />
    <Alert color="green" p="sm">
      The {referenceTo(variable)} variable will be updated on every print.
    </Alert>
  </div>
);
