/*
 * Runs the progress display in a real page against a real store and checks what a user would see,
 * and when. The tests dispatch queue actions, wait, and then read the dialog, the status line or
 * the places of the buttons. `show` mounts the display and returns its store; `follow` must be
 * called before the actions it is to watch, since it records changes only. The waits matter: they
 * lie on either side of the delays after which the display opens or the word "Complete" goes.
 */
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import type { Store as ReduxStore } from 'redux';
import { expect, onTestFinished, test, vi } from 'vitest';
import { wait } from '../../lib/promises';
import { PrinterRecord, PrintJobRecord } from '../../model/records';
import {
  getStore,
  PRINTER_ENUMERATE_SUCCESS,
  PRINTER_JOB_QUEUED,
  PRINTER_JOB_START_FROM_QUEUE,
} from '../../model/store';
import { clearQueue, failJob, finishJob, queueError, setSpooling } from '../../printjobs/PrintQueueActions';
import { AppTheme } from '../../widgets/theme/AppTheme';
import { JobDisplay } from './JobDisplay';

/**
 * `flushSync` has the display in the document before the first action is dispatched. Unmounting
 * after the test matters because the tests search the whole document.
 */
const show = () => {
  const store = getStore({ frozen: true });
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  onTestFinished(() => root.unmount());
  flushSync(() =>
    root.render(
      <Provider store={store as unknown as ReduxStore}>
        <AppTheme>
          <JobDisplay />
        </AppTheme>
      </Provider>,
    ),
  );
  return store;
};

/** What the display has said at any moment, without what it hides. */
const follow = () => {
  // A set keeps each text once, in the order of first appearance, so `at(-1)` is the newest text
  // and not necessarily the one on screen.
  const seen = new Set<string>();
  const look = () => {
    const display = document.querySelector<HTMLElement>('[role=dialog]');
    // biome-ignore lint/performance/useDomNodeTextContent: what is hidden doesn't count
    if (display) seen.add(display.innerText.replace(/\s+/g, ' ').trim());
  };
  const observer = new MutationObserver(look);
  // Attributes are watched too, since a change of style or class can show or hide text without
  // touching the nodes.
  observer.observe(document.body, { childList: true, subtree: true, characterData: true, attributes: true });
  onTestFinished(() => observer.disconnect());
  return seen;
};

test('A short print covers nothing, a long one says one thing at a time', async () => {
  const store = show();
  const seen = follow();
  store.dispatch(setSpooling(0, 1));
  await wait(150);
  store.dispatch(setSpooling(null));
  // Time for a display that opens late, after the print is already over, to be caught.
  await wait(400);
  expect([...seen]).toEqual([]);

  store.dispatch(setSpooling(0, 2));
  await vi.waitFor(() =>
    expect([...seen]).toContain('Generating and Printing 2 Labels Remaining Pause Cancel'),
  );
  store.dispatch(setSpooling(null));
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull());
  // The title stays in the document while the dialog closes, so it would be read next to
  // "Complete" if it weren't hidden by then.
  const contradicting = [...seen].filter((text) => text.includes('Printing') && text.includes('Complete'));
  expect(contradicting).toEqual([]);
});

test('Of a print that is over at once, "Complete" shows for a second, if all of its labels are out', async () => {
  const store = show();
  const complete = () => document.querySelector('[role=status]')!.textContent;
  // Takes one label from the queue to its end and returns what the status line says. `after` runs
  // while the label is under way. The waits of 50 ms let the display redraw, yet are short enough
  // that the dialog doesn't open, which would suppress the "Complete" here.
  const print = async (job: Partial<PrintJobRecord>, after = () => {}) => {
    const label = { ...PrintJobRecord({ id: 'l', printer: PrinterRecord({ id: 'P' }) }), ...job };
    store.dispatch(PRINTER_JOB_QUEUED({ job: label }));
    store.dispatch(PRINTER_JOB_START_FROM_QUEUE());
    await wait(50);
    after();
    await store.dispatch(finishJob(label));
    await wait(50);
    return complete();
  };
  expect(await print({})).toBe('Complete');
  await wait(700);
  // The next one has a second of its own.
  expect(await print({})).toBe('Complete');
  await wait(700);
  // About 750 ms after the second print ended, but over 1500 ms after the first: the first one's
  // timer must have been cleared when the second began. After 400 ms more the second has had its
  // own 1000 ms.
  expect(complete()).toBe('Complete');
  await wait(400);
  expect(complete()).toBe('');

  // Three endings that say nothing: other labels are lacking, the job was commanded and not asked
  // for here, or the queue was cleared while the label was under way.
  expect(await print({ lacksOthers: true })).toBe('');
  expect(await print({ isCommanded: true })).toBe('');
  expect(await print({}, () => void store.dispatch(clearQueue()))).toBe('');
});

test("Another program's labels show nothing until a printer needs somebody", async () => {
  const store = show();
  const seen = follow();
  const job = {
    ...PrintJobRecord({ id: 'r', printer: PrinterRecord({ id: 'P' }) }),
    isCommanded: true,
    isHidden: true,
  };
  // One of the two is started and the other stays queued; that one is the "1" counted below.
  for (const next of [job, job]) store.dispatch(PRINTER_JOB_QUEUED({ job: next }));
  store.dispatch(PRINTER_JOB_START_FROM_QUEUE());
  await wait(400);
  expect([...seen]).toEqual([]);
  store.dispatch(failJob('r', 'Media out'));
  // The fault makes hidden jobs count as told, and also opens the dialog without the usual delay.
  await vi.waitFor(() => expect([...seen].at(-1)).toMatch(/^Media out 1 Labels Remaining/));
});

test('What stops a print shows at once', async () => {
  const store = show();
  const seen = follow();
  store.dispatch(setSpooling(0, 1));
  store.dispatch(queueError('Printer busy'));
  // Shorter than the 150 ms for which a print without a fault shows nothing in the first test, so
  // only the error can have opened the dialog.
  await wait(100);
  expect([...seen].at(-1)).toMatch(/^Printer busy/);
});

test('The button that resets a silent printer comes where no other one was about to be clicked', async () => {
  const printer = PrinterRecord({ id: 'P' });
  const store = show();
  // Three labels leave two waiting once the first has started, and "Pause" is offered only for
  // more than one.
  for (const id of ['1', '2', '3'])
    store.dispatch(PRINTER_JOB_QUEUED({ job: PrintJobRecord({ id, printer }) }));
  store.dispatch(PRINTER_JOB_START_FROM_QUEUE());
  const buttons = () => [...document.querySelectorAll<HTMLElement>('[role=dialog] button')];
  await vi.waitFor(() =>
    expect(buttons().map(({ textContent }) => textContent)).toEqual(['Pause', 'Cancel']),
  );
  // The dialog has to come to rest before its buttons are measured.
  await wait(300);
  const places = buttons().map((button) => button.getBoundingClientRect());

  store.dispatch(PRINTER_ENUMERATE_SUCCESS({ results: [{ ...printer, notResponding: true }] }));
  await vi.waitFor(() => expect(buttons()).toHaveLength(3));
  const reset = buttons()
    .find(({ textContent }) => textContent!.startsWith('Reset'))!
    .getBoundingClientRect();
  // Compared with the places from before the change, because that is where the pointer would be.
  for (const { bottom } of places) expect(reset.top).toBeGreaterThan(bottom);
});
