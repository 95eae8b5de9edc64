import { Textarea } from '@mantine/core';
import { variablePlaceholderForKind } from '../../model/variableKinds';
import { editorOf } from '../editors';
import type { VariableEditorProps } from '../variableEditor';
import { labelOf } from '../variableNames';
import styles from './list.module.css';

/** The value as a text, which grows with what is typed. */
export const ValueArea = ({ variable, field: { value, change }, config }: VariableEditorProps) => (
  <Textarea
    variant="unstyled"
    classNames={{ input: styles.value }}
    rows={1}
    aria-label={labelOf(variable)}
    data-history=""
    placeholder={variablePlaceholderForKind(variable.kind)}
    disabled={!editorOf(variable.kind).isTyped(config)}
    value={value ?? ''}
    onChange={({ currentTarget }) => change(currentTarget.value)}
  />
);
