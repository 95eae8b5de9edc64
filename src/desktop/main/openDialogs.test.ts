/*
 * Uses a page whose send never settles, so the dialog never counts as shown: cancelShown passes it
 * over, and cancel ends it.
 */
import { expect, test } from 'vitest';
import { wait } from '../../lib/promises';
import { OpenDialogs } from './openDialogs';
import type { Page } from './page';

test('A window that closes before its page listens cancels what it was to ask; one that loads again does not', async () => {
  const page = { send: () => new Promise<void>(() => {}) } as unknown as Page;
  const dialogs = new OpenDialogs();
  const answer = dialogs.ask(page, 'message', { message: 'Sure?', buttons: ['Yes', 'No'] });
  dialogs.cancelShown(page);
  expect(await Promise.race([answer, wait(5).then(() => 'still open')])).toBe('still open');
  dialogs.cancel(page);
  // Two buttons and no cancelId give 2 - 1 = 1, the last button.
  expect(await answer).toEqual({ response: 1, checkboxChecked: false });
});
