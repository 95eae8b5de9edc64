import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, onTestFinished } from 'vitest';
import { removeFolder, type StartOptions, Tavrel } from './tavrel';

export * from './tavrel';

/** What a program leaves is removed while the next one runs. */
const removals: Promise<void>[] = [];
afterAll(() => Promise.all(removals));

/** Starts the program; it ends with the test. */
export const startTavrel = async (options: StartOptions = {}): Promise<Tavrel> => {
  const app = new Tavrel({ pictures: expect.getState().currentTestName, ...options });
  onTestFinished(async () => {
    await app.end();
    removals.push(app.removeData());
  });
  await app.started;
  return app;
};

/** An empty folder, which is gone with the test. */
export const testFolder = (): string => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-folder-'));
  onTestFinished(() => removeFolder(folder));
  return folder;
};
