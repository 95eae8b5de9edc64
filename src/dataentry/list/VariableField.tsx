import { Textarea } from '@mantine/core';
import { memo, useId } from 'react';
import type { VariableRecord } from '../../model/records';
import { variablePlaceholderForKind } from '../../model/variableKinds';
import { useField } from '../../widgets/form/FormScope';
import { editorOf } from '../editors';
import { kindIcons } from '../kindIcons';
import { labelOf } from '../variableNames';
import styles from './list.module.css';

/** One variable: where its value comes from, and the value. */
export const VariableField = memo(({ variable }: { variable: VariableRecord }) => {
  const { name, kind, config, inUse, dataBacked } = variable;
  const { value, change } = useField(name);
  const id = useId();
  const isTyped = editorOf(kind).isTyped(config);
  const Icon = kind ? kindIcons[kind] : undefined;
  return (
    <li
      className={styles.variable}
      data-source={dataBacked ? 'data' : inUse ? 'design' : undefined}
      data-missing={(inUse && isTyped && !value) || undefined}
    >
      <div className={styles.text}>
        <label className={styles.label} data-used={inUse || undefined} htmlFor={id}>
          {Icon && <Icon size={14} strokeWidth={1.75} aria-hidden />}
          {labelOf(variable)}
        </label>
        <Textarea
          id={id}
          variant="unstyled"
          classNames={{ input: styles.value }}
          autosize
          minRows={1}
          maxRows={6}
          placeholder={variablePlaceholderForKind(kind)}
          disabled={!isTyped}
          value={value ?? ''}
          onChange={({ currentTarget }) => change(currentTarget.value)}
        />
      </div>
    </li>
  );
});
