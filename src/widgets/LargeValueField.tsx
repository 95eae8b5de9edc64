/*
 * Joins a growing text field with up to two menus that insert into it. The text itself lives in
 * the form's field; only the last selection is remembered here, saved when the text loses the
 * focus and used by the next insertion.
 */
import { Group } from '@mantine/core';
import { useRef } from 'react';
import type { Field } from './form/FormScope';
import { GrowingText } from './GrowingText';
import { type Insertion, InsertMenu } from './InsertMenu';
import styles from './TextValueField.module.css';

interface LargeValueFieldProps {
  readonly field: Field;
  /**
   * Without any, the description is a plain caption and the second menu is left out as well.
   */
  readonly variables?: readonly Insertion[];
  readonly description?: string;
  readonly onFocus?: () => void;
  readonly onBlur?: () => void;
  readonly otherInsertionTitle?: string;
  readonly otherInsertionOptions?: readonly Insertion[];
  /** What stands there before anybody has typed: the first value that is inserted takes its place. */
  readonly sample?: string;
}

/** A text of several lines; variables and the like are inserted where the cursor last stood. */
export const LargeValueField = ({
  field: { value, change },
  variables = [],
  description = 'Data',
  onFocus,
  onBlur,
  otherInsertionTitle = 'More...',
  otherInsertionOptions = [],
  sample,
}: LargeValueFieldProps) => {
  const text = String(value ?? '');
  // A ref, since no drawing depends on it. Undefined until the text has first lost the focus.
  const left = useRef<readonly [from: number, to: number]>(undefined);
  const insert = (inserted: string) => {
    // A text that still equals the sample counts as empty, so the insertion replaces it.
    const known = text === sample ? '' : text;
    // With no remembered cursor the insertion goes to the end.
    const [from, to] = left.current ?? [known.length, known.length];
    // Only a bare cursor marks a place; with a selected range the insertion goes to the end and
    // replaces nothing. "X" into "ab" with the cursor at 1 makes `before` "aX".
    const before = known.slice(0, from === to ? from : known.length) + inserted;
    // The next one stands behind it.
    left.current = [before.length, before.length];
    // The length of `before` without the insertion is where the rest begins: 2 - 1 = 1, so "b"
    // follows and "aXb" is stored. A second insertion "Y" then starts at 2 and gives "aXYb".
    change(before + known.slice(before.length - inserted.length));
  };
  return (
    <div className={styles.field}>
      <Group gap={0}>
        {variables.length === 0 && <div className={styles.caption}>{description}</div>}
        {variables.length > 0 && (
          <InsertMenu title={description} header="Insert Variable" options={variables} onInsert={insert} />
        )}
        {variables.length > 0 && otherInsertionOptions.length > 0 && (
          <InsertMenu
            title={otherInsertionTitle}
            header="Insert..."
            options={otherInsertionOptions}
            onInsert={insert}
          />
        )}
      </Group>
      <GrowingText
        variant="unstyled"
        classNames={{ input: styles.text }}
        aria-label={description}
        minRows={1}
        maxRows={6}
        placeholder={`Enter ${description.toLowerCase()}`}
        value={text}
        onFocus={onFocus}
        onChange={({ currentTarget }) => change(currentTarget.value)}
        onBlur={({ currentTarget }) => {
          // Opening a menu takes the focus from the text, so the selection is saved on the way
          // out.
          left.current = [currentTarget.selectionStart, currentTarget.selectionEnd];
          onBlur?.();
        }}
      />
    </div>
  );
};
