import { type KeyboardEvent, useEffect, useRef } from 'react';
import { isBlock } from './blockPaste';
import styles from './CellInput.module.css';

interface CellInputProps {
  readonly label: string;
  readonly value: string;
  /** Given the text while it is typed, and null once it is kept or dropped. */
  readonly onType: (text: string | null) => void;
  /** Given only what differs from the value. */
  readonly onCommit: (value: string) => void;
  /** The cell is left: by a key that leads on, or by another one. */
  readonly onLeave: (event?: KeyboardEvent<HTMLElement>) => void;
  /** Several cells were pasted into this one. */
  readonly onPasteBlock: (text: string) => void;
}

/** Edits the text of one cell, which may have several lines: Shift or Alt and Enter begin a new one. */
export const CellInput = (props: CellInputProps) => {
  const { label, value, onType, onCommit, onLeave, onPasteBlock } = props;
  const isLeft = useRef(false);
  const end = useRef(onType);
  end.current = onType;
  useEffect(() => () => end.current(null), []);
  const leave = (field: HTMLTextAreaElement, keeps: boolean, event?: KeyboardEvent<HTMLElement>) => {
    if (isLeft.current) return;
    isLeft.current = true;
    if (keeps && field.value !== value) onCommit(field.value);
    onLeave(event);
  };
  const onKeyDown = (event: KeyboardEvent<HTMLTextAreaElement>) => {
    const { key, shiftKey, altKey, currentTarget: field, nativeEvent } = event;
    event.stopPropagation();
    if (nativeEvent.isComposing) return;
    const isNewLine = key === 'Enter' && (shiftKey || altKey);
    if (isNewLine && altKey) field.setRangeText('\n', field.selectionStart, field.selectionEnd, 'end');
    const isInLines = key === 'ArrowDown' && field.value.includes('\n');
    if (isNewLine || isInLines || !['Enter', 'Tab', 'ArrowDown', 'Escape'].includes(key)) return;
    event.preventDefault();
    leave(field, key !== 'Escape', event);
  };
  return (
    <textarea
      ref={begin}
      aria-label={label}
      className={styles.input}
      defaultValue={value}
      rows={1}
      spellCheck={false}
      // Escape ends the typing, not the dialog.
      data-mantine-stop-propagation="true"
      onKeyDown={onKeyDown}
      onChange={({ currentTarget }) => onType(currentTarget.value)}
      onBlur={({ currentTarget }) => leave(currentTarget, true)}
      onPaste={(event) => {
        const text = event.clipboardData.getData('text/plain');
        if (!isBlock(text)) return;
        event.preventDefault();
        isLeft.current = true;
        onPasteBlock(text);
      }}
    />
  );
};

const begin = (field: HTMLTextAreaElement | null): void => {
  field?.focus({ preventScroll: true });
  field?.select();
};
