import { Textarea, type TextareaProps } from '@mantine/core';
import type { CSSProperties } from 'react';
import styles from './GrowingText.module.css';

interface GrowingTextProps extends TextareaProps {
  readonly minRows: number;
  readonly maxRows: number;
}

/** A field as high as its text. What was typed at one go is taken back at one go. */
export const GrowingText = ({ minRows, maxRows, classNames, ...props }: GrowingTextProps) => {
  const { input } = (classNames ?? {}) as { input?: string };
  return (
    <Textarea
      ref={keepTypingTogether}
      rows={minRows}
      classNames={{ input: `${styles.text} ${input ?? ''}` }}
      style={{ '--least-rows': minRows, '--most-rows': maxRows } as CSSProperties}
      {...props}
    />
  );
};

/**
 * With each letter React also writes the text into the element, as its default. There it would end the browser's step
 * of undo, so it is kept beside it.
 */
const keepTypingTogether = (field: HTMLTextAreaElement | null): void => {
  if (field) Object.defineProperty(field, 'defaultValue', { value: '', writable: true, configurable: true });
};
