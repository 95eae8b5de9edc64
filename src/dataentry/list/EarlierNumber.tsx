/*
 * Shows a notice for a counter that stands at an earlier number, with a button that makes the
 * count start over.
 */
import { Button } from '@mantine/core';
import type { VariableRecord } from '../../model/records';
import { isEarlierNumber } from '../../model/serialNumbers';
import { CALC_COUNTER_KEY, CALC_NEXT_KEY, isCounter } from '../../model/variableKinds';
import { useAppStore } from '../../widgets/appStore';
import { setUpVariable } from '../variableForm';
import styles from './list.module.css';

/** A number that has printed already prints again; only who says so begins anew. */
export const EarlierNumber = ({ variable }: { variable: VariableRecord }) => {
  const { dispatch } = useAppStore();
  // Both keys are reset in one call, so that neither is left behind to continue the old count.
  const beginAnew = () =>
    dispatch(setUpVariable(variable.name, { [CALC_COUNTER_KEY]: null, [CALC_NEXT_KEY]: null }));
  // Columns of the data are left out, since their values come from the rows. The hook stands above
  // this return because React needs the same hooks at each render.
  if (!isCounter(variable) || variable.dataBacked || !isEarlierNumber(variable)) return null;
  return (
    <div className={styles.again} role="status">
      <span>Prints again, then new numbers go on.</span>
      <Button size="compact-xs" variant="outline" onClick={beginAnew}>
        Begin Anew
      </Button>
    </div>
  );
};
