/*
 * Shows the print settings of Form View and writes each change straight to the store; nothing is
 * kept locally. Which settings appear depends on the variables shown and on whether there are data
 * rows. Two choices name a variable that holds the number of copies or sets, and the rest are
 * checkboxes that dispatch the opposite of their present state.
 */
import { Checkbox, Stack } from '@mantine/core';
import {
  setFormClearOnPrint,
  setFormPrintCopyVariable,
  setFormPrintOnEnter,
  setFormPrintOnEnterOnlyLast,
  setFormPrintSetsVariable,
  setTakePhotoIfMissingOnPrint,
} from '../../actions/window/ui';
import type { VariableRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { KIND_PREFIX_CAMERA } from '../../model/variableKinds';
import { valuesLocale } from '../../variables/valuesLocale';
import { useAppState, useAppStore, useVariables } from '../../widgets/appStore';
import { ListField } from '../../widgets/ListField';
import { amountIn, clearableVariables } from './formVariables';
import styles from './formView.module.css';

/** How Form View prints: how often, by which key, and what becomes of its fields. */
export const FormPrintOptions = ({ shown }: { shown: readonly VariableRecord[] }) => {
  const ui = useAppState((state) => state.ui);
  const hasRows = useAppState(({ dataImport }) => dataImport.data.length > 0);
  // Lists, counters and data-backed variables don't count here. With only a counter shown and no
  // data rows, the amounts, the Enter options and the clearing option all stay away; data rows
  // bring back all but the clearing.
  const hasClearable = clearableVariables(shown).length > 0;
  return (
    <Stack gap={8} w={260}>
      <div className="section-heading">Print Copy</div>
      {(hasClearable || hasRows) && (
        <>
          <AmountVariable
            title="Copies"
            chosen={ui.formPrintCopyVariable}
            choose={setFormPrintCopyVariable}
          />
          <AmountVariable title="Sets" chosen={ui.formPrintSetsVariable} choose={setFormPrintSetsVariable} />
          <Option label="Print on enter key" isOn={ui.formPrintOnEnter} set={setFormPrintOnEnter} />
          {ui.formPrintOnEnter && (
            <div className={styles.indented}>
              <Option
                label="... only on last variable"
                isOn={ui.formPrintOnEnterOnlyLast}
                set={setFormPrintOnEnterOnlyLast}
              />
            </div>
          )}
        </>
      )}
      {hasClearable && (
        <Option label="Clear values on print" isOn={ui.formClearOnPrint} set={setFormClearOnPrint} />
      )}
      {shown.some(({ kind }) => kind === KIND_PREFIX_CAMERA) && (
        <Option
          label="Use photo if missing on print"
          isOn={ui.takePhotoIfMissingOnPrint}
          set={setTakePhotoIfMissingOnPrint}
        />
      )}
    </Stack>
  );
};

interface OptionProps {
  readonly label: string;
  readonly isOn: boolean;
  /**
   * Makes the action for the new state; Option dispatches it.
   */
  readonly set: (isOn: boolean) => AppThunk;
}

const Option = ({ label, isOn, set }: OptionProps) => {
  const { dispatch } = useAppStore();
  // The box shows what the store holds, so it changes only after the dispatched action has changed
  // `isOn`.
  return <Checkbox label={label} checked={isOn} onChange={() => dispatch(set(!isOn))} />;
};

interface AmountVariableProps {
  readonly title: 'Copies' | 'Sets';
  /**
   * The variable's name, or null when the amount comes from the Print tab.
   */
  readonly chosen: string | null;
  readonly choose: (name: string | null) => AppThunk;
}

/**
 * Closed, it shows the amount and not the variable's name. A chosen variable that has a kind, is
 * gone or holds no readable count gives "Copies: TBD".
 */
const AmountVariable = ({ title, chosen, choose }: AmountVariableProps) => {
  // The choice isn't limited to the fields shown: a variable that the form hides can hold the
  // amount, too.
  const variables = useVariables();
  const locale = useAppState(valuesLocale);
  const { dispatch } = useAppStore();
  return (
    <ListField<string | null>
      face={`${title}: ${chosen ? amountIn(variables, chosen, locale) : 'Use Print Tab'}`}
      current={chosen}
      entries={[
        { value: null, text: 'Use Print Tab' },
        ...variables.map(({ name }) => ({ value: name, text: name })),
      ]}
      onChoose={(name) => dispatch(choose(name))}
    />
  );
};
