/*
 * Registers an operation that throws after a short wait and expects readiness to wait for its end,
 * yet answer true: the answer tells only whether typed changes were stored.
 */
import { expect, test } from 'vitest';
import { wait } from '../lib/promises';
import { getStore } from '../model/store';
import { formReducer } from '../widgets/form/formReducer';
import { awaitPrintReadiness, registerPendingOperation } from './readiness';

test('a print waits for what it depends on, also when that fails', async () => {
  const { dispatch } = getStore({ form: formReducer });
  let hasEnded = false;
  const loadRow = async () => {
    await wait(5);
    hasEnded = true;
    throw new Error('No such row');
  };
  registerPendingOperation(loadRow());
  expect(await dispatch(awaitPrintReadiness())).toBe(true);
  expect(hasEnded).toBe(true);
});
