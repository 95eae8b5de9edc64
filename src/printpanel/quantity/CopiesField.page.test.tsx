/*
 * Clicks the real Print button and counts the calls that reach a replaced `printCopy`, first
 * without a printer and then with one while spooling is under way.
 */
import { expect, test, vi } from 'vitest';
import { PrinterRecord } from '../../model/records';
import { PRINTER_SELECT } from '../../model/store';
import { setSpooling } from '../../printjobs/PrintQueueActions';
import { show } from '../../widgets/testing/show';
import { CopiesField } from './CopiesField';

/**
 * `vi.mock` is moved above the imports, so the function it uses must be hoisted as well. The other
 * actions stay real, as `setSpooling` is needed below.
 */
const prints = vi.hoisted(() => vi.fn(() => async () => 1));
vi.mock('../../printjobs/PrintQueueActions', async (original) => ({
  ...(await original<object>()),
  printCopy: prints,
}));

test('a click on Print counts while labels of another program are drawn, and not without a printer', async () => {
  const { store } = show(<CopiesField />);
  const button = [...document.querySelectorAll('button')].find(({ textContent }) => textContent === 'Print')!;
  button.click();
  expect(prints).not.toHaveBeenCalled();
  store.dispatch(PRINTER_SELECT(PrinterRecord({ id: 'P' })));
  store.dispatch(setSpooling(0.5, 1));
  await vi.waitFor(() => expect(button.disabled).toBe(false));
  button.click();
  expect(prints).toHaveBeenCalledOnce();
});
