/*
 * Draws a text input for rows together with a help popup of presets, examples and an optional Sort
 * button. It holds no text of its own: the value comes in from the caller, and typing, presets and
 * sorting go back out through callbacks. The help is put together first and then wrapped around
 * the finished field.
 */
import { ActionIcon, Button, Code, TextInput } from '@mantine/core';
import { ArrowDownNarrowWide, type LucideIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { FieldRow, JoinedControls } from '../../widgets/FieldRow';
import { OrvPopper, type OrvPopperProps } from '../../widgets/OrvPopper';
import styles from './DataRowsInput.module.css';

export interface DataRowsInputProps {
  /**
   * Null shows as an empty input, so the placeholder tells which row is meant.
   */
  readonly value: string | null;
  /**
   * Gets the text as typed, unchecked, at each change.
   */
  readonly onChange: (text: string) => void;
  /** Called with null for the current row. */
  readonly onPresetSelect: (preset: string | null) => void;
  /**
   * Called for the first press of Enter, not for the repeats of a held key.
   */
  readonly onEnter?: () => void;
  readonly onBlur?: () => void;
  /**
   * Takes no text: the caller sorts the value it holds and passes the result back in. Without this
   * callback there is no Sort button, and with it the button still waits for a comma, so "1-3"
   * offers none while "5,1-3" does.
   */
  readonly onSort?: () => void;
  readonly placeholder?: string;
  readonly label?: string;
  /** Keeps the help closed. */
  readonly forceClosed?: boolean;
  /** Where the help opens. */
  readonly helpPosition?: OrvPopperProps['position'];
  /** Joined to the field's end. */
  readonly actionButton?: { readonly icon: LucideIcon; readonly label: string; readonly onClick: () => void };
  /** Follows the plain examples. */
  readonly extraPopoverContent?: ReactNode;
}

/**
 * Stands on a button only and never leaves as text: a click on it reports null, while the other
 * presets are handed on exactly as they are written here.
 */
const CURRENT = 'CURRENT';
const presets = [CURRENT, 'ALL', 'EVEN', 'ODD', 'LAST'];

/**
 * Only to be read, not clicked. The labels serve as React keys, as do the examples within a group,
 * so keep them distinct.
 */
const advancedExamples = [
  { label: 'Copies:', examples: ['1-3(x5), 4(x10)'] },
  { label: 'Dynamic:', examples: ['COL_A=12345', 'COL_A=12345, COL_B=XYZ'] },
  { label: 'Comparison:', examples: ['COL_A < 10', 'COL_A >= 25'] },
  { label: 'Regex:', examples: ['COL_A=/^y/i', 'COL_A=/red|yellow/i'] },
];

/** Which rows of the data to print, as a text; it brings its own help. */
export const DataRowsInput = ({
  value,
  onChange,
  onPresetSelect,
  onEnter,
  onBlur,
  onSort,
  placeholder = 'Current Row',
  label = 'Data Rows',
  forceClosed = false,
  // Not below: there are the copies and the Print button, which come next.
  helpPosition = 'left center',
  actionButton,
  extraPopoverContent,
}: DataRowsInputProps) => {
  // Ties the caption to the input, and differs for each instance, so several of these fields can
  // share a page.
  const id = useId();
  const help = (
    <div className={styles.help}>
      {onSort && value?.includes(',') && (
        <OrvPopper
          content={
            <>
              Sort and compress rows into ranges.
              <br />
              Example: 9, 5, 1-3 → 1-3, 5, 9
            </>
          }
        >
          <Button variant="default" w="fit-content" leftSection={<ArrowDownNarrowWide />} onClick={onSort}>
            Sort
          </Button>
        </OrvPopper>
      )}
      <div>
        <div className="section-heading">Presets</div>
        <Button.Group>
          {presets.map((preset) => (
            <Button
              key={preset}
              variant="default"
              size="xs"
              px={0}
              fullWidth
              onClick={() => onPresetSelect(preset === CURRENT ? null : preset)}
            >
              {preset}
            </Button>
          ))}
        </Button.Group>
      </div>
      <div className={styles.examples}>
        Static: <Code>1,2,5</Code> or <Code>9-13,24</Code>
      </div>
      {extraPopoverContent}
      <div className={styles.advanced}>
        <div className="section-heading">Advanced</div>
        {advancedExamples.map(({ label, examples }) => (
          <div key={label} className={styles.examples}>
            <b>{label}</b>
            {examples.map((example, index) => (
              <span key={example}>
                {index > 0 && 'or '}
                <Code>{example}</Code>
              </span>
            ))}
          </div>
        ))}
      </div>
    </div>
  );
  // The action button stands inside the field and so within the popup's target, not within its
  // content; it remains in reach when the help is closed.
  const field = (
    <FieldRow caption={label} htmlFor={id}>
      <JoinedControls>
        <TextInput
          id={id}
          value={value ?? ''}
          placeholder={placeholder}
          spellCheck={false}
          onChange={({ currentTarget }) => onChange(currentTarget.value)}
          onKeyDown={({ key, repeat }) => key === 'Enter' && !repeat && onEnter?.()}
          onBlur={onBlur}
        />
        {actionButton && (
          <ActionIcon variant="default" aria-label={actionButton.label} onClick={actionButton.onClick}>
            <actionButton.icon />
          </ActionIcon>
        )}
      </JoinedControls>
    </FieldRow>
  );
  // Disabling concerns the popup alone. The input can still be typed in while the help is kept
  // closed.
  return (
    <OrvPopper on="focus" hoverable position={helpPosition} disabled={forceClosed} content={help}>
      {field}
    </OrvPopper>
  );
};
