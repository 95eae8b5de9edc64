/*
 * Shows a form field's text in a growing input and, beside it, a menu that appends a variable's
 * reference. It keeps no text itself: typing and inserting both hand the whole new text to the
 * field's `change`, and what is shown comes back through its value.
 */
import { appendVariable } from './appendVariable';
import type { Field } from './form/FormScope';
import { GrowingText } from './GrowingText';
import { type Insertion, InsertMenu } from './InsertMenu';
import { OrvPopper } from './OrvPopper';
import styles from './TextValueField.module.css';

interface TextValueFieldProps {
  /**
   * A null or missing value shows as an empty text, but the menu gets it unchanged.
   */
  readonly field: Field;
  /**
   * Without any, the menu isn't drawn.
   */
  readonly variables?: readonly Insertion[];
  readonly placeholder?: string;
  readonly onFocus?: () => void;
}

/** A text of several lines, into which the design's variables can be put. */
export const TextValueField = ({
  field: { value, change },
  variables = [],
  placeholder = 'Enter text',
  onFocus,
}: TextValueFieldProps) => (
  <div className={styles.field}>
    {variables.length > 0 && (
      <OrvPopper content="Text objects may contain more than one variable.">
        <InsertMenu
          title="Data"
          header="Append Variable"
          options={variables}
          present={value}
          onInsert={(reference) => change(appendVariable(value, reference))}
        />
      </OrvPopper>
    )}
    <GrowingText
      variant="unstyled"
      classNames={{ input: styles.text }}
      aria-label="Text"
      minRows={1}
      maxRows={6}
      placeholder={placeholder}
      value={value ?? ''}
      onFocus={onFocus}
      onChange={({ currentTarget }) => change(currentTarget.value)}
    />
  </div>
);
