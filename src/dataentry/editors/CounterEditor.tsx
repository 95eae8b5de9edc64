/*
 * Shows what a counter of the print job prints, in one sentence, with the settings for padding it
 * below.
 */
import { SYS_COPIES, SYS_COPY, SYS_ROW, SYS_ROWS, SYS_SET, SYS_SETS } from '../../model/variableKinds';
import type { VariableEditorProps } from '../variableEditor';
import styles from './editors.module.css';
import { VariablePadLeft } from './VariablePadLeft';

/**
 * Keyed by the variable's name, not its kind. A name without an entry shows no sentence, but the
 * padding settings still appear.
 */
const captions: Readonly<Record<string, string>> = {
  [SYS_COPY]: 'Print current COPY.',
  [SYS_COPIES]: 'Print number of COPIES.',
  [SYS_ROW]: 'Print current ROW.',
  [SYS_ROWS]: 'Print number of ROWS.',
  [SYS_SET]: 'Print current SET.',
  [SYS_SETS]: 'Print number of SETS.',
};

/** What the print job counts. */
export const CounterEditor = ({ variable: { name } }: VariableEditorProps) => (
  <div className={styles.column}>
    {captions[name]}
    <VariablePadLeft />
  </div>
);
