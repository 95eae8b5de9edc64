import type { KeyboardEvent } from 'react';
import { moveVariable } from '../../actions/variables/variables';
import { useAppStore, useVariables } from '../../widgets/appStore';
import { FormScope } from '../../widgets/form/FormScope';
import { SortableList } from '../../widgets/SortableList';
import { variableForm } from '../variableForm';
import styles from './list.module.css';
import { VariableField } from './VariableField';

/** Longer lists draw only names and values of what is out of sight. */
const VIRTUALIZE_THRESHOLD = 20;

const VALUES = ':is(textarea, [aria-haspopup=listbox]):enabled';

/** From a value, Tab leads to the next one: what is typed there would press the buttons between them. */
const goToNextValue = (event: KeyboardEvent<HTMLElement>): void => {
  if (event.key !== 'Tab' || event.shiftKey) return;
  const values = [...event.currentTarget.querySelectorAll<HTMLElement>(VALUES)];
  const place = values.indexOf(event.target as HTMLElement);
  const next = place >= 0 && values[place + 1];
  if (!next) return;
  event.preventDefault();
  next.focus();
  if (next instanceof HTMLTextAreaElement) next.select();
};

/** All variables of the design, in the user's order, with their values. */
export const AllVariables = () => {
  const { dispatch } = useAppStore();
  const variables = useVariables();
  if (variables.length === 0) return null;
  return (
    <FormScope form={variableForm}>
      <SortableList
        ids={variables.map(({ name }) => name)}
        kind="variable"
        nameOf={(name) => name}
        onMove={(_name, from, to) => dispatch(moveVariable(from, to))}
      >
        <ul className={styles.list} aria-label="Variables" onKeyDown={goToNextValue}>
          {variables.map((variable) => (
            <VariableField
              key={variable.name}
              variable={variable}
              isLongList={variables.length > VIRTUALIZE_THRESHOLD}
            />
          ))}
        </ul>
      </SortableList>
    </FormScope>
  );
};
