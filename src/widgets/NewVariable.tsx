import { Button, TextInput } from '@mantine/core';
import { type CSSProperties, type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { sanitizeVariableInput } from '../model/variableNames';
import { JoinedControls } from './FieldRow';

interface NewVariableProps {
  readonly onNewVariable: (name: string) => void;
  /** What gets the name. */
  readonly name?: string;
  readonly placeholder?: string;
  readonly button?: ReactNode;
  readonly color?: string;
  /** Stands below the field. */
  readonly note?: string;
  readonly isTaken?: (name: string) => boolean;
  /** False where it stands among other things to do. */
  readonly autoFocus?: boolean;
  /** For who hands it the focus again. */
  readonly field?: RefObject<HTMLInputElement | null>;
  readonly style?: CSSProperties;
}

/** Asks for the name of a new variable or column. What is typed becomes a valid name at once. */
export const NewVariable = ({
  onNewVariable,
  name = 'column',
  placeholder = `New ${name}...`,
  button = 'Add',
  color = 'green',
  note,
  isTaken = () => false,
  autoFocus = true,
  field,
  style,
}: NewVariableProps) => {
  const [typed, setTyped] = useState('');
  const taken = isTaken(typed);
  const ownField = useRef<HTMLInputElement>(null);
  const input = field ?? ownField;
  // A popup around it must be there first to take the focus for its own.
  useEffect(() => {
    if (autoFocus) input.current!.focus();
  }, [autoFocus, input]);
  const isMissing = typed === '' || typed === '_';
  const add = () => {
    if (isMissing || taken) return;
    onNewVariable(typed);
    setTyped('');
  };
  return (
    <div style={style}>
      <JoinedControls>
        <TextInput
          ref={input}
          data-autofocus={autoFocus || undefined}
          aria-label={placeholder}
          placeholder={placeholder}
          value={typed}
          error={taken}
          onChange={({ currentTarget }) => setTyped(sanitizeVariableInput(currentTarget.value))}
          onKeyDown={({ key }) => key === 'Enter' && add()}
        />
        <Button color={color} disabled={isMissing || taken} onClick={add}>
          {button}
        </Button>
      </JoinedControls>
      {(taken || note) && (
        <p
          role={taken ? 'alert' : undefined}
          style={{ margin: '4px 0 0', color: taken ? 'var(--red)' : 'var(--soft)', fontSize: 13 }}
        >
          {taken ? `There is a variable ${typed} already.` : note}
        </p>
      )}
    </div>
  );
};
