import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import type { Store as ReduxStore } from 'redux';
import { expect, onTestFinished, test, vi } from 'vitest';
import { wait } from '../../lib/promises';
import { getStore } from '../../model/store';
import { queueError, setSpooling } from '../../printjobs/PrintQueueActions';
import { takeTurn } from '../../printjobs/turns';
import { AppTheme } from '../../widgets/theme/AppTheme';
import { JobDisplay } from './JobDisplay';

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
  const seen = new Set<string>();
  const look = () => {
    const display = document.querySelector<HTMLElement>('[role=dialog]');
    // biome-ignore lint/performance/useDomNodeTextContent: what is hidden doesn't count
    if (display) seen.add(display.innerText.replace(/\s+/g, ' ').trim());
  };
  const observer = new MutationObserver(look);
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
  await wait(400);
  expect([...seen]).toEqual([]);

  store.dispatch(setSpooling(0, 2));
  await vi.waitFor(() =>
    expect([...seen]).toContain('Generating and Printing 2 Labels Remaining Pause Cancel'),
  );
  store.dispatch(setSpooling(null));
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull());
  const contradicting = [...seen].filter((text) => text.includes('Printing') && text.includes('Complete'));
  expect(contradicting).toEqual([]);
});

test('A print of another program leaves the keys to whoever types', async () => {
  const store = show();
  const field = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => field.remove());
  field.focus();
  const { endTurn } = await store.dispatch(takeTurn('program', async () => {}));
  store.dispatch(setSpooling(0, 2));
  await vi.waitFor(() => expect(document.querySelector('[role=dialog] h2')).not.toBeNull());
  await wait(300);
  expect(document.activeElement).toBe(field);
  endTurn();
});

test('What stops a print shows at once', async () => {
  const store = show();
  const seen = follow();
  store.dispatch(setSpooling(0, 1));
  store.dispatch(queueError('Printer busy'));
  await wait(100);
  expect([...seen].at(-1)).toMatch(/^Printer busy/);
});
