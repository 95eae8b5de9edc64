/*
 * Lets the user pick a calculation's operation from a menu and shows the settings that belong to
 * it. A choice goes to the store through setUpVariable, and the new operation comes back in the
 * config, which moves the mark in the menu and swaps the form below.
 */
import { Stack } from '@mantine/core';
import { CALC_OPERATION_ADD_SELF, CALC_OPERATION_KEY, CALC_OPERATIONS } from '../../model/variableKinds';
import { calcMetaForOperationKey } from '../../variables/calculation';
import { useAppStore } from '../../widgets/appStore';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import type { VariableEditorProps } from '../variableEditor';
import { setUpVariable } from '../variableForm';
import { VariableCalcAdd } from './VariableCalcAdd';
import { VariableCalcMultiply } from './VariableCalcMultiply';

/** Chooses what is calculated, and from what. */
export const CalculationEditor = (editor: VariableEditorProps) => {
  const { dispatch } = useAppStore();
  const { variable, config } = editor;
  const operation: string = config[CALC_OPERATION_KEY];
  const choose = (chosen: string) => {
    // A running serial number would begin again.
    if (chosen === operation) return;
    // The value is replaced along with the operation: a growing number needs a number to start
    // from, while the others show a word until they are calculated.
    const value = chosen === CALC_OPERATION_ADD_SELF ? '1234' : 'Calculated';
    dispatch(setUpVariable(variable.name, { [CALC_OPERATION_KEY]: chosen }, value));
  };
  return (
    <Stack gap={6}>
      <PanelMenu caption="Operation" name={calcMetaForOperationKey(operation).name}>
        {CALC_OPERATIONS.map((key) => (
          <Choice key={key} isChosen={key === operation} onChoose={() => choose(key)}>
            {calcMetaForOperationKey(key).name}
          </Choice>
        ))}
      </PanelMenu>
      <OperationSettings {...editor} />
    </Stack>
  );
};

/**
 * The growing number is tested first, as it has a form of its own. The rest of CALC_OPERATIONS,
 * which also fills the menu, share the form with two inputs. An operation outside that list gets a
 * warning and no form.
 */
const OperationSettings = (editor: VariableEditorProps) => {
  const operation = editor.config[CALC_OPERATION_KEY];
  if (operation === CALC_OPERATION_ADD_SELF) return <VariableCalcAdd {...editor} />;
  if (CALC_OPERATIONS.includes(operation)) return <VariableCalcMultiply {...editor} />;
  console.warn(`calcOperation ${operation} not supported`);
  return null;
};
