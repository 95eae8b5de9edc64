import { expect, test, vi } from 'vitest';
import { type MainContext, showErrorBox } from './mainContext';

test('What the user has still to read is not shown again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const closes: (() => void)[] = [];
  const messageBox = vi.fn(() => new Promise<void>((close) => closes.push(close)));
  const windowManager = { allOpened: async () => {} };
  const context = { shell: Promise.resolve({ messageBox }), windowManager } as unknown as MainContext;
  const first = showErrorBox(context, 'File is empty', 'a.tqc');
  showErrorBox(context, 'File is empty', 'a.tqc');
  showErrorBox(context, 'File is empty', 'b.tqc');
  await vi.waitFor(() => expect(messageBox).toHaveBeenCalledTimes(2));
  closes[0]!();
  await first;
  showErrorBox(context, 'File is empty', 'a.tqc');
  await vi.waitFor(() => expect(messageBox).toHaveBeenCalledTimes(3));
});
