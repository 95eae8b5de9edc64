import { expect, test, vi } from 'vitest';
import { prepareExit } from './exit';
import type { MainContext } from './mainContext';

test('Ctrl+C asks about unsaved changes although the signal comes twice, and ends the program when it comes again', () => {
  vi.stubEnv('DISPLAY', ':1');
  vi.useFakeTimers({ toFake: ['performance'] });
  const never = new Promise<never>(() => {});
  const beforeQuit = vi.fn(() => {
    windowManager.quitting = true;
  });
  const windowManager = { quitting: false, beforeQuit };
  const instance = { close: vi.fn() };
  const settings = { store: () => {} };
  prepareExit({ shell: never, settings, windowManager } as unknown as MainContext, never, instance as never);

  process.emit('SIGINT');
  vi.advanceTimersByTime(400);
  process.emit('SIGINT');
  expect(windowManager.beforeQuit).toHaveBeenCalledOnce();
  expect(instance.close).not.toHaveBeenCalled();
  vi.advanceTimersByTime(600);
  process.emit('SIGINT');
  expect(instance.close).toHaveBeenCalledOnce();
});
