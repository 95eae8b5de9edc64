/*
 * Draws a form field whose one value is either a whole number or a reference to a variable. Typed
 * text runs through normalizeQuantity into the form, while the raw text is kept beside it as a
 * draft, so the input shows what was typed and the form holds what it means. When variables are
 * given, the caption turns into a menu that writes a reference or a constant through the same
 * change function.
 */
import { Menu, TextInput, UnstyledButton } from '@mantine/core';
import { Check, ChevronDown } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { readCount } from '../../lib/readNumber';
import type { VariableRecord } from '../../model/records';
import { oneVariableFromString, referenceTo } from '../../model/references';
import { useVariableInsertions } from '../../panels/useVariableInsertions';
import { valuesLocale } from '../../variables/valuesLocale';
import { useAppState } from '../../widgets/appStore';
import { FieldRow, JoinedControls } from '../../widgets/FieldRow';
import { useField } from '../../widgets/form/FormScope';
import { OrvPopper } from '../../widgets/OrvPopper';
import { useDraft } from '../../widgets/useDraft';
import styles from './PrintQuantityVariableField.module.css';
import { constantInPlaceOf, normalizeQuantity } from './quantity';

interface PrintQuantityVariableFieldProps {
  readonly name: string;
  readonly labelText: string;
  /** Stands before the caption. */
  readonly hint?: ReactNode;
  /** The variables that may say how many. */
  readonly variables: readonly VariableRecord[];
  /** Popup beside the field. */
  readonly help?: ReactNode;
  readonly size?: 'sm' | 'md';
  readonly disabled?: boolean;
  /**
   * Held keys do not count: a repeated Enter is ignored, so one long press calls this once.
   */
  readonly onEnter?: () => void;
  readonly onFocusField?: () => void;
  /** Joined to the field's end. */
  readonly children?: ReactNode;
}

/** How many labels to print, as a number or from a variable. */
export const PrintQuantityVariableField = ({
  name,
  labelText,
  hint,
  variables,
  help,
  size = 'sm',
  disabled = false,
  onEnter,
  onFocusField,
  children,
}: PrintQuantityVariableFieldProps) => {
  const { value, change } = useField(name);
  const { draft, begin, end } = useDraft(value);
  const locale = useAppState(valuesLocale);
  const id = useId();
  // A reference is no count. It therefore skips the readCount check below, which would otherwise
  // be asked to judge a variable's text as a number.
  const isReference = oneVariableFromString(value) !== null;
  const hasVariables = variables.length > 0;

  // The draft goes before the form's value with `??`, not `||`, because an empty draft must stay
  // empty: a cleared field would otherwise jump back to 1 under the user's hands, and a focused
  // reference could not appear as the placeholder. Without a draft, an empty value or 0 shows as
  // 1.
  const input = (
    <TextInput
      id={id}
      aria-label={hasVariables ? labelText : undefined}
      inputMode="numeric"
      classNames={size === 'md' ? { input: styles.large } : undefined}
      value={draft ?? String(value || 1)}
      placeholder={isReference ? value : '1'}
      disabled={disabled}
      error={isReference ? undefined : readCount(draft ?? value, locale).refused}
      onFocus={({ currentTarget }) => {
        // Called before the draft begins. SetsField relies on it to stay open when the number is
        // then lowered to 1.
        onFocusField?.();
        // Typing a number replaces a reference; leaving without typing keeps it.
        if (isReference) begin('', value);
        else currentTarget.select();
      }}
      onChange={({ currentTarget }) => {
        // The draft gets the raw text and the form the normalized value. A text that readCount
        // refuses reaches the form unchanged, and the input marks it as an error.
        const typed = normalizeQuantity(currentTarget.value, locale);
        begin(currentTarget.value, typed);
        change(typed);
      }}
      onKeyDown={({ key, repeat }) => key === 'Enter' && !repeat && onEnter?.()}
      onBlur={end}
    />
  );

  // With a menu in the caption, the row is not tied to the input by id, since the caption then
  // holds a button of its own. The input takes its name from aria-label instead.
  return (
    <FieldRow
      htmlFor={hasVariables ? undefined : id}
      caption={
        <span className={styles.caption}>
          {hint}
          {hasVariables ? <VariableMenu {...{ labelText, variables, value, change }} /> : labelText}
        </span>
      }
    >
      <JoinedControls>
        <div>
          <OrvPopper hoverable disabled={!help} content={help}>
            <div>{input}</div>
          </OrvPopper>
        </div>
        {children}
      </JoinedControls>
    </FieldRow>
  );
};

interface VariableMenuProps {
  readonly labelText: string;
  readonly variables: readonly VariableRecord[];
  readonly value: unknown;
  readonly change: (value: unknown) => void;
}

/**
 * Keeps no choice of its own: the mark follows from the form's value. Constant goes through
 * constantInPlaceOf, so a listed reference becomes '', an empty value becomes 1, and a number such
 * as 5 stays 5.
 */
const VariableMenu = ({ labelText, variables, value, change }: VariableMenuProps) => {
  const insertions = useVariableInsertions();
  // Nothing is found for a number, an empty value or a reference to a variable outside the list;
  // the mark then stands at Constant.
  const chosen = variables.find((variable) => referenceTo(variable) === value);
  const mark = (isChosen: boolean) => isChosen && <Check aria-label="Chosen" />;
  return (
    <Menu position="bottom-start" width={220}>
      <Menu.Target>
        <UnstyledButton className={styles.choice} aria-label={`${labelText}: number or variable`}>
          {labelText}
          <ChevronDown size={14} />
        </UnstyledButton>
      </Menu.Target>
      <Menu.Dropdown className={styles.menu}>
        <Menu.Item rightSection={mark(!chosen)} onClick={() => change(constantInPlaceOf(value, variables))}>
          Constant
        </Menu.Item>
        {variables.map((variable) => (
          <Menu.Item
            key={referenceTo(variable)}
            rightSection={mark(variable === chosen)}
            onClick={() => change(referenceTo(variable))}
          >
            {insertions.find(({ value }) => value === referenceTo(variable))?.text}
          </Menu.Item>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
};
