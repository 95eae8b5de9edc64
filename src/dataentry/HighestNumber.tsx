import { Button } from '@mantine/core';
import type { VariableRecord } from '../model/records';
import { highestNumber } from '../model/serialNumbers';
import { isCounter } from '../model/variableKinds';
import { useAppStore } from '../widgets/appStore';
import styles from './HighestNumber.module.css';
import { setUpVariable } from './variableForm';

/** Under a counter that somebody has sent back, perhaps only to print one label again. */
export const HighestNumber = ({ variable }: { variable: VariableRecord }) => {
  const { dispatch } = useAppStore();
  const highest = isCounter(variable) && !variable.dataBacked ? highestNumber(variable) : null;
  if (highest === null) return null;
  return (
    <div className={styles.back} role="status">
      <span>Counts on from here.</span>
      <Button
        size="compact-xs"
        variant="outline"
        onClick={() => dispatch(setUpVariable(variable.name, {}, highest))}
      >
        Return to {highest}
      </Button>
    </div>
  );
};
