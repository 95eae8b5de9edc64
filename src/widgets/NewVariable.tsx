import { Button, TextInput } from '@mantine/core';
import { type CSSProperties, useState } from 'react';
import { sanitizeVariableInput } from '../model/variableNames';
import { JoinedControls } from './FieldRow';

interface NewVariableProps {
  readonly onNewVariable: (name: string) => void;
  /** What gets the name. */
  readonly name?: string;
  readonly style?: CSSProperties;
}

/** Asks for the name of a new variable or column. What is typed becomes a valid name at once. */
export const NewVariable = ({ onNewVariable, name = 'column', style }: NewVariableProps) => {
  const [typed, setTyped] = useState('');
  const isMissing = typed === '' || typed === '_';
  const placeholder = `New ${name}...`;
  const add = () => {
    if (isMissing) return;
    onNewVariable(typed);
    setTyped('');
  };
  return (
    <div style={style}>
      <JoinedControls>
        <TextInput
          autoFocus
          aria-label={placeholder}
          placeholder={placeholder}
          value={typed}
          onChange={({ currentTarget }) => setTyped(sanitizeVariableInput(currentTarget.value))}
          onKeyDown={({ key }) => key === 'Enter' && add()}
        />
        <Button color="green" disabled={isMissing} onClick={add}>
          Add
        </Button>
      </JoinedControls>
    </div>
  );
};
