/*
 * Lets the user pick a kind and type a name, then hands both to onAdd. The kind is kept here,
 * while the name is typed and checked in NewVariable. The chosen kind takes part in that check, so
 * the same name may be judged differently after another choice.
 */
import { Stack } from '@mantine/core';
import { useRef, useState } from 'react';
import { isTaken } from '../../actions/variables/addVariable';
import { VariableKindsForUserSelection } from '../../model/variableKinds';
import { useVariables } from '../../widgets/appStore';
import { NewVariable } from '../../widgets/NewVariable';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import { editorOf } from '../editors';

interface AddVariableProps {
  /** Given the kind's key, empty for plain text, and a name that is free. */
  readonly onAdd: (kind: string, name: string) => unknown;
  /**
   * Without the choice of types the kind stays empty, so onAdd is given plain text.
   */
  readonly showType?: boolean;
  readonly buttonText?: string;
  readonly placeholder?: string;
}

/** Asks for the name of a variable, and for its kind when it is new. */
export const AddVariable = ({
  onAdd,
  showType = true,
  buttonText = 'Add',
  placeholder = 'Enter name...',
}: AddVariableProps) => {
  // Empty means plain text, which has no icon on the button.
  const [kind, setKind] = useState('');
  const nameField = useRef<HTMLInputElement>(null);
  // The focus goes to the name field after a choice, so that the user can type on at once.
  const choose = (key: string) => {
    setKind(key);
    nameField.current?.focus();
  };
  // Read through a hook, so the check for taken names follows variables added or removed while
  // this is open.
  const variables = useVariables();
  const Icon = kind ? editorOf(kind).icon : undefined;
  return (
    <Stack gap={6}>
      {showType && (
        <PanelMenu name="Type">
          {VariableKindsForUserSelection.map(({ key, name }) => {
            const KindIcon = editorOf(key).icon;
            return (
              <Choice key={key} icon={<KindIcon />} isChosen={key === kind} onChoose={() => choose(key)}>
                {name}
              </Choice>
            );
          })}
        </PanelMenu>
      )}
      <NewVariable
        field={nameField}
        placeholder={placeholder}
        color="blue"
        button={
          <>
            {Icon && <Icon />}
            {buttonText}
          </>
        }
        note="Capital letters and underscores are allowed."
        isTaken={(name) => isTaken(variables, name, kind)}
        onNewVariable={(name) => onAdd(kind, name)}
      />
    </Stack>
  );
};
