/*
 * Shows the heading of the variable list with a button whose popup adds variables. There the user
 * either names a new variable or presses a button for a job variable with a fixed name. Both ways
 * lead to one add function, which chooses the action by kind and calls onAdded afterwards.
 */
import { ActionIcon, Button, SimpleGrid, Stack } from '@mantine/core';
import { Plus } from 'lucide-react';
import { addObjectShowing, addVariable, type VariableToAdd } from '../../actions/variables/addVariable';
import {
  KIND_PREFIX_SYS,
  SYS_COPIES,
  SYS_COPY,
  SYS_ROW,
  SYS_ROWS,
  SYS_SET,
  SYS_SETS,
  systemDefaults,
} from '../../model/variableKinds';
import { useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { AddVariable } from './AddVariable';
import styles from './newVariables.module.css';

/** Heads the list of variables, and adds to it. */
export const VariablesHeading = ({ onAdded }: { onAdded: () => void }) => (
  <div className={styles.heading}>
    <div className="section-heading">Variables</div>
    <OrvPopper on="click" content={<NewVariables onAdded={onAdded} />}>
      <ActionIcon variant="light" color="blue" size={22} radius="xl" aria-label="Add Variable">
        <Plus />
      </ActionIcon>
    </OrvPopper>
  </div>
);

/**
 * Each name serves three times: as React key, as the variable's name, and as the key to its
 * default value.
 */
const jobVariables: readonly (readonly [title: string, name: string])[] = [
  ['Current Copy', SYS_COPY],
  ['Total Copies', SYS_COPIES],
  ['Current Row', SYS_ROW],
  ['Total Rows', SYS_ROWS],
  ['Current Set', SYS_SET],
  ['Total Sets', SYS_SETS],
];

const NewVariables = ({ onAdded }: { onAdded: () => void }) => {
  const { dispatch } = useAppStore();
  // The caller hears of it through onAdded only after the dispatch has resolved; a rejected one
  // skips the call.
  const add = async (variable: VariableToAdd) => {
    // System variables are put into a text object without any wording being given. Named ones go
    // through addVariable, which checks the name.
    await dispatch(variable.kind === KIND_PREFIX_SYS ? addObjectShowing([variable]) : addVariable(variable));
    onAdded();
  };
  return (
    <Stack gap={6} w={300}>
      <h3>Add Variable</h3>
      <AddVariable onAdd={(kind, name) => add({ kind, name })} />
      <div className="section-heading">Job Variables</div>
      <SimpleGrid cols={2} spacing={6}>
        {jobVariables.map(([title, name]) => (
          <Button
            key={name}
            variant="default"
            onClick={() => add({ kind: KIND_PREFIX_SYS, name, value: systemDefaults[name] })}
          >
            {title}
          </Button>
        ))}
      </SimpleGrid>
    </Stack>
  );
};
