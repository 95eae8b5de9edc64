import { afterAll, expect, onTestFinished } from 'vitest';
import { type StartOptions, Tavrel } from './tavrel';

export * from './tavrel';

// Starts the real, built program in a folder of its own and works in its windows as a user does.
//
//   const app = await startTavrel();
//   const home = await app.home();
//   await home.click('New Label');
//   const design = await app.design();
//   await design.fill('Width', '4');
//   await design.press('Ctrl+S');
//   await design.see('Save Design File');
//
// Each step leaves a picture in test-results/NAME OF THE TEST.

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
