/*
 * Checks in a page that the fields and the label's text agree for a random script variable and a
 * date variable. `saysAll` waits until both match and returns the text, so that two moments can be
 * compared. The random number has to outlast a highlight, and once the clock is a day ahead the
 * captured timer callback must bring the new day to both sides.
 */
import type { IText } from 'fabric';
import { expect, onTestFinished, test, vi } from 'vitest';
import { updateObjectConfig } from '../actions/objects/properties';
import { highlight } from '../actions/objects/selection';
import { updateCanvasRecord } from '../actions/record/canvasRecord';
import { followDay } from '../actions/record/newDay';
import { changeUI } from '../actions/window/ui';
import { wait } from '../lib/promises';
import { DEFAULT_FONT_ID, RENDER_COUNT_READY } from '../model/constants';
import { AppStateRecord, VariableRecord } from '../model/records';
import { getUserCanvas } from '../render/canvases';
import { BrowserFontManager } from '../render/fonts/BrowserFontManager';
import { designState, openDesignPage, testFonts } from '../render/testing/designPage';
import { newText } from '../render/text/newText';
import { show } from '../widgets/testing/show';
import { PrintedValue } from './PrintedValue';

vi.mock(import('../desktop/window/files'), async (original) => ({
  ...(await original()),
  fileUrl: (path: string) => path,
}));
// The bare mock returns undefined, not a promise, so code that chains onto `request` would throw
// in this test.
vi.mock(import('../messages/window/messages'), async (original) => ({
  ...(await original()),
  request: vi.fn(),
}));

const variables = [
  VariableRecord({
    name: 'ID',
    kind: 'SCRIPT',
    config: { js: 'context.result = Math.floor(Math.random() * 1e9);' },
    inUse: true,
  }),
  VariableRecord({
    name: 'DAY',
    kind: 'DATE',
    value: 'today',
    config: { format: 'D' },
    inUse: true,
  }),
];

test('fields and label say the same of a random number, and of the day that has begun', async () => {
  openDesignPage();
  BrowserFontManager.getInstance().fonts = testFonts;
  const { store } = show(variables.map((one) => <PrintedValue key={one.name} variable={one} />));
  store.dispatch(changeUI({ renderCount: RENDER_COUNT_READY }));
  const context = { uuid: 'a', canvas: getUserCanvas(), state: AppStateRecord() };
  const text = newText(context, DEFAULT_FONT_ID, '{SCRIPT:ID} {DATE:DAY}', { left: 0, top: 0 });
  const { present } = designState([text]).canvasRecord;
  await store.dispatch(updateCanvasRecord({ ...present, variables, variablesCached: variables }));

  const fields = () => [...document.querySelectorAll('output')].map((field) => field.textContent).join(' ');
  // The prefix that the later text change adds is cut off, so the label still compares with the
  // fields.
  const label = () => (getUserCanvas().getObjectByUUID('a') as unknown as IText).text.replace('No. ', '');
  const saysAll = async (day: Date) => {
    // Both sides may update late, so the two expectations are retried together until they hold in
    // one pass.
    await vi.waitFor(() => {
      expect(label()).toMatch(new RegExp(`^\\d+ ${day.getDate()}$`));
      expect(fields()).toBe(label());
    });
    return label();
  };
  const today = new Date();
  const first = await saysAll(today);
  // What lies under the pointer is no change of the design.
  await store.dispatch(highlight('a'));
  // Gives a wrongly drawn new number time to appear; without the pause the old text would match at
  // once.
  await wait(50);
  expect(await saysAll(today)).toBe(first);
  await store.dispatch(updateObjectConfig('a', { text: 'No. {SCRIPT:ID} {DATE:DAY}' }));
  await saysAll(today);

  // Catches the callback meant for the timer without starting one, so the test can run it by hand.
  const looks = vi.spyOn(globalThis, 'setInterval').mockReturnValueOnce(0 as never);
  followDay(store);
  const look = looks.mock.lastCall![0] as () => void;
  looks.mockRestore();
  const tomorrow = new Date(Date.now() + 24 * 60 * 60 * 1000);
  // Without fake timers this moves only the date, so the timers behind `waitFor` keep running.
  vi.setSystemTime(tomorrow);
  onTestFinished(() => void vi.useRealTimers());
  look();
  await saysAll(tomorrow);
});
