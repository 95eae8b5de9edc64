import { mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { dispatchMessage } from '../../messages/main/registry';
import { SHARED_ORDERS } from '../../model/orders';
import type { MainContext } from './mainContext';
import { registerOrderFolders } from './orderFolders';

test('A folder stays with its design under another name or on another computer, and any other one asks', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-orders-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const windows = new Map<string, { file: string }>();
  const asked: string[] = [];
  // The index of the button that is pressed: 1 leaves the folder with the other design, 0 gives it
  // to the one that asks.
  let answer = 1;
  const messageBox = async (_: string, { buttons }: { buttons: string[] }) => {
    asked.push(buttons.join(', '));
    return { response: answer };
  };
  const context = {
    windowManager: { windowOf: async (id: string) => windows.get(id) },
    shell: { messageBox },
  };
  registerOrderFolders(context as unknown as MainContext);
  // The window's id may differ from the file's name, so that window `a` can hold `temporary` first
  // and `Parcel` later.
  const open = (name: string, window = name) => {
    const file = join(folder, `${name}.tqc`);
    writeFileSync(file, '');
    windows.set(window, { file });
  };
  const take = (window: string, isTitled = true) =>
    dispatchMessage('takeOrderFolder', { folder, isTitled }, window);

  open('temporary', 'a');
  expect([await take('a', false), await take('a', false)]).toEqual([true, true]);
  open('Parcel', 'a');
  expect([await take('a'), await take('a')]).toEqual([true, true]);
  // The window closes before its file gets another name, as when a design is renamed between two
  // sessions.
  windows.delete('a');
  renameSync(join(folder, 'Parcel.tqc'), join(folder, 'Box.tqc'));
  open('Box');
  expect(await take('Box')).toBe(true);
  expect(asked).toEqual([]);

  open('Copy');
  expect(await take('Copy')).toBe(false);
  answer = 0;
  expect([await take('Copy'), await take('Copy')]).toEqual([true, true]);
  // `splice(0)` also empties the list, so that later checks see only new questions.
  expect(asked.splice(0)).toEqual(['Only Copy, Only Box', 'Only Copy, Only Box']);

  const path = join(folder, SHARED_ORDERS);
  writeFileSync(
    path,
    readFileSync(path, 'utf8')
      .replace(/"by":"\S+/g, '"by":"faraway')
      .replaceAll(folder, 'Z:'),
  );
  expect(await take('Copy')).toBe(true);
  expect(asked).toEqual([]);
  await take('Box');
  expect(asked).toEqual(['Only Box, Only Copy']);
});
