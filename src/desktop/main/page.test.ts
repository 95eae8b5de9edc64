/*
 * Drives a Page over a made-up connection that answers three browser commands, to check that its
 * state is hidden while the window still reports normal.
 */
import { expect, test } from 'vitest';
import type { Connection } from './connection';
import { Page, type WindowOptions } from './page';

/** A window on a desktop that is busy: it minimises only after some looks at it. */
const windowOnBusyDesktop = (options: WindowOptions): Page => {
  let looks = 0;
  let wanted = 'normal';
  const answers: Record<string, (parameters: never) => unknown> = {
    'Browser.getWindowForTarget': () => {
      // Looks count only once minimising is wanted: the first four, 0 to 3, still find the window
      // normal, and the fifth finds it minimised.
      const windowState = wanted === 'minimized' && looks++ > 3 ? wanted : 'normal';
      return { windowId: 1, bounds: { windowState } };
    },
    'Browser.setWindowBounds': ({ bounds }: { bounds: { windowState: string } }) => {
      wanted = bounds.windowState;
    },
    'Target.attachToTarget': () => ({ sessionId: 'S' }),
  };
  const send = async (method: string, parameters: never) => answers[method]?.(parameters);
  return new Page('W', options, { send } as unknown as Connection, false);
};

test('a window that is going out of sight is hidden, however long the desktop takes: the program ends with its last one', async () => {
  const closed = windowOnBusyDesktop({});
  await closed.opened();
  // Not awaited, so that the state is asked while hiding is still under way.
  void closed.hide();
  expect(await closed.state()).toBe('hidden');

  expect(await windowOnBusyDesktop({ show: false }).state()).toBe('hidden');
});
