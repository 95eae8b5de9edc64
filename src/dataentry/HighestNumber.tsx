import { Button } from '@mantine/core';
import { beginTypedNumbers } from '../actions/variables/printedCounters';
import type { VariableRecord } from '../model/records';
import { highestNumber } from '../model/serialNumbers';
import { isCounter } from '../model/variableKinds';
import { useAppStore } from '../widgets/appStore';
import { storePendingChanges } from '../widgets/form/forms';
import styles from './HighestNumber.module.css';
import { setUpVariable } from './variableForm';

/** Under a counter that somebody has sent back, perhaps only to print one label again. */
export const HighestNumber = ({ variable }: { variable: VariableRecord }) => {
  const { dispatch, getState } = useAppStore();
  const highest = isCounter(variable) && !variable.dataBacked ? highestNumber(variable)?.text : null;
  if (!highest) return null;
  const { name } = variable;
  const goBack = async () => {
    await dispatch(storePendingChanges());
    await dispatch(setUpVariable(name, {}, highest));
    // Other programs' labels go on there from now on, too.
    await dispatch(beginTypedNumbers(getState().saved?.path ?? '', (one) => one.name === name));
  };
  return (
    <div className={styles.back} role="status">
      <span>Counts on from here.</span>
      <Button size="compact-xs" variant="outline" onClick={goBack}>
        Return to {highest}
      </Button>
    </div>
  );
};
