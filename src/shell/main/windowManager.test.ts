/*
 * Runs a WindowManager against a simulated shell to check the rules for opening, hiding, closing
 * and quitting. Requests go in through the manager's methods or as events that the shell emits;
 * results are read from the shell's log, from callbacks and from the ended mock. Windows are
 * numbered in the order in which they open, and the tests name them by that number. Opening runs
 * in promises, so a test awaits quiet() before it reads the log.
 */
import { EventEmitter } from 'node:events';
import { expect, test, vi } from 'vitest';
import type { Shell } from '../../desktop/main/shell';
import { WindowManager } from './windowManager';

/** A shell without a screen: it writes down what it is asked for. */
class SimulatedShell extends EventEmitter {
  readonly log: string[] = [];
  /** Hidden windows that the user has taken from the taskbar. */
  readonly broughtBack = new Set<string>();
  private count = 0;

  async openWindow(route: string): Promise<string> {
    const id = `window ${++this.count}`;
    this.log.push(`open ${id} ${route}`);
    return id;
  }
  async send(id: string, message: string): Promise<void> {
    this.log.push(`${message} to ${id}`);
  }
  async show(id: string): Promise<void> {
    this.log.push(`show ${id}`);
  }
  /**
   * The state depends on broughtBack alone: a window that was opened or shown in plain sight still
   * answers hidden here.
   */
  page = (id: string) => ({
    hide: async () => void this.log.push(`hide ${id}`),
    state: async () => (this.broughtBack.has(id) ? 'shown' : 'hidden'),
  });
  async close(id: string): Promise<void> {
    this.emit('closed', id);
  }
}

const start = () => {
  const shell = new SimulatedShell();
  // The manager subscribes to the shell's events in a callback of this promise, not in its
  // constructor. An event emitted before the first quiet() would reach no listener.
  const manager = new WindowManager(Promise.resolve(shell as unknown as Shell));
  const ended = vi.fn();
  manager.tryQuit = ended;
  manager.onAppWindowsClosed = () => manager.beforeQuit();
  return { shell, manager, ended };
};

/** Everything that waits for promises has run. */
const quiet = () => new Promise((resolve) => setImmediate(resolve));

test('a design asked for twice gets one window, and both callers hear of it once it takes work', async () => {
  const { shell, manager } = start();
  const heard: string[] = [];
  const ask = (caller: string) =>
    manager.newWindow({
      name: '/a.tqc',
      onNew: () => heard.push(`content by ${caller}`),
      onShow: () => heard.push(`shown for ${caller}`),
    });
  const window = ask('first');
  expect(ask('second')).toBe(window);
  await quiet();
  expect(heard).toEqual([]);
  window.settle();
  ask('third');
  expect(heard).toEqual(['content by first', 'shown for first', 'shown for second', 'shown for third']);
  await quiet();
  // The trailing space is the empty route. The opening itself logs no show; the two lines come
  // from the second and third call, which apply the default SHOW to the open window.
  expect(shell.log).toEqual(['open window 1 ', 'show window 1', 'show window 1']);
});

test('a design reached by another path has the same window', () => {
  const { manager } = start();
  const window = manager.newWindow({ name: '/labels/a.tqc', file: '/disk/a.tqc' });
  expect(manager.newWindow({ name: '/link.tqc', file: '/disk/a.tqc' })).toBe(window);
  expect(manager.newWindow({ name: '/b.tqc', file: '/disk/b.tqc' })).not.toBe(window);
});

test('a page that loads anew gets its design again', async () => {
  const { manager } = start();
  const content = vi.fn();
  const window = manager.newWindow({ name: '/a.tqc', onNew: content });
  window.startLoading();
  window.settle();
  // A reload alone sends nothing: the count stays at 1 until the page settles again, when the
  // content kept in restore is given a second time.
  window.startLoading();
  expect(content).toHaveBeenCalledTimes(1);
  window.settle();
  expect(content).toHaveBeenCalledTimes(2);
});

test('the program ends with its last window in sight, never while one is opening', async () => {
  const { shell, manager, ended } = start();
  manager.newWindow({ name: '/a.tqc' });
  await quiet();
  manager.newWindow({ name: '/b.tqc' });
  // Window 2 was asked for but has no id yet. It is not hidden, so it counts as in sight and the
  // program goes on.
  shell.emit('closeRequest', 'window 1');
  await quiet();
  expect(ended).not.toHaveBeenCalled();
  shell.emit('closeRequest', 'window 2');
  await quiet();
  expect(ended).toHaveBeenCalled();
});

test('Home hides instead of closing, and holds the program only while it is in sight', async () => {
  const { shell, manager, ended } = start();
  manager.showHomeWindow();
  manager.newWindow({ name: '/a.tqc' });
  await quiet();
  shell.emit('closeRequest', 'window 1');
  await quiet();
  expect(shell.log.at(-1)).toBe('hide window 1');
  expect(ended).not.toHaveBeenCalled();
  // Without this, Home would still be hidden, and closing window 2 would end the program.
  manager.showHomeWindow();
  shell.emit('closeRequest', 'window 2');
  await quiet();
  expect(ended).not.toHaveBeenCalled();
  shell.emit('closeRequest', 'window 1');
  await quiet();
  expect(ended).toHaveBeenCalled();
});

test('a request leaves an open window as it is and opens none in sight, unless it says otherwise', async () => {
  const { shell, manager } = start();
  const ask = (name: string, activeBehavior?: string) =>
    manager.newWindow({ name, activeBehavior, isForRequest: true });
  manager.newWindow({ name: '/open.tqc' });
  ask('/open.tqc');
  expect(ask('/quiet.tqc').hidden).toBe(true);
  expect(ask('/shown.tqc', 'show').hidden).toBe(false);
  await quiet();
  expect(shell.log.filter((line) => !line.startsWith('open'))).toEqual([]);
  ask('/open.tqc', 'hide');
  await quiet();
  expect(shell.log.at(-1)).toBe('hide window 1');
});

test('the application comes back with the designs that the user opened, or else with Home', async () => {
  const { shell, manager } = start();
  manager.newWindow({ name: '/quiet.tqc', isForRequest: true });
  // The only design is hidden and known from requests alone, so activate() passes it over and
  // opens Home as window 2.
  manager.activate();
  await quiet();
  expect(shell.log.at(-1)).toMatch(/^open window 2 .*home/i);
  manager.newWindow({ name: '/own.tqc' });
  await quiet();
  shell.log.length = 0;
  manager.activate();
  await quiet();
  expect(shell.log).toEqual(['show window 3']);
});

test('a hidden window that the user brings back holds the program when Home closes', async () => {
  const { shell, manager, ended } = start();
  manager.showHomeWindow();
  manager.newWindow({ name: '/a.tqc', isForRequest: true });
  await quiet();
  // No event tells the manager of this. It finds out when Home hides and nothing seems in sight,
  // because it then checks the remaining windows before it ends the program.
  shell.broughtBack.add('window 2');
  shell.emit('closeRequest', 'window 1');
  await quiet();
  expect(ended).not.toHaveBeenCalled();
  shell.emit('closeRequest', 'window 2');
  await quiet();
  expect(ended).toHaveBeenCalled();
});

test('of the windows that only requests opened, the last five used stay, and those that hold work or print orders', async () => {
  const { manager } = start();
  const names = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h', 'i'];
  const ask = (name: string) => {
    const window = manager.newWindow({ name, isForRequest: true });
    window.settle();
    manager.startCommand(window);
    return window;
  };
  const open = names.map(ask);
  open[1]!.updateMeta({ unsaved: true });
  open[2]!.printing = true;
  open[3]!.updateMeta({ unsaved: true, isMereCopy: true });
  open[4]!.orderFolder = '/orders';
  // Used again, a moves to the end: b c d e f g h i a. With five to stay, b, c, d and e are up for
  // closing. Of these b has unsaved changes, c prints and e has an order folder, so only d goes,
  // whose changes are those of a mere copy.
  ask('a');
  await quiet();
  for (const window of open.slice(1)) manager.endCommand(window);
  await quiet();
  const stays = await Promise.all(open.map(({ id }) => manager.windowOf(id!)));
  expect(stays.flatMap((window) => window?.name ?? [])).toEqual(['a', 'b', 'c', 'e', 'f', 'g', 'h', 'i']);
});

test('quitting asks for one window with work after another, and a cancel keeps the rest', async () => {
  const { shell, manager, ended } = start();
  manager.newWindow({ name: '/a.tqc' }).unsaved = true;
  manager.newWindow({ name: '/b.tqc' }).printing = true;
  manager.newWindow({ name: '/c.tqc' }).unsaved = true;
  await quiet();
  const prompts = () => shell.log.filter((line) => line.startsWith('savePrompt'));
  const answer = async (id: string) => {
    const window = await manager.windowOf(id);
    void window?.updateMeta({ unsaved: false });
    window?.close();
    await quiet();
  };
  manager.beforeQuit();
  await quiet();
  expect(prompts()).toEqual(['savePrompt to window 1']);
  // Closing window 1 makes the manager call beforeQuit again, because quitting is still set; that
  // is how window 2 gets its prompt.
  await answer('window 1');
  expect(prompts()).toEqual(['savePrompt to window 1', 'savePrompt to window 2']);
  manager.cancelQuit();
  // Quitting is off now, so this close prompts no further window, and window 3 in sight keeps the
  // program running.
  await answer('window 2');
  expect(prompts()).toHaveLength(2);
  expect(await manager.windowOf('window 3')).toBeDefined();
  expect(ended).not.toHaveBeenCalled();
  manager.beforeQuit();
  await answer('window 3');
  expect(ended).toHaveBeenCalledOnce();
});

test('a message of a page whose window is still opening finds its window', async () => {
  const { manager } = start();
  const window = manager.newWindow({ name: '/a.tqc' });
  expect(window.id).toBeNull();
  // The id is unknown at first, so windowOf waits for all openings and looks once more.
  expect(await manager.windowOf('window 1')).toBe(window);
  expect(await manager.windowOf('unknown')).toBeUndefined();
});

test('designs open again when the browser dies, but not in an endless row', async () => {
  const { shell, manager, ended } = start();
  const content = vi.fn();
  manager.newWindow({ name: '/a.tqc', onNew: content }).settle();
  await quiet();
  shell.emit('gone', false);
  // The late event for the old window must not end the program: its id belongs to no window any
  // more, as the reopened design waits for a new one.
  shell.emit('closed', 'window 1');
  await quiet();
  expect(ended).not.toHaveBeenCalled();
  (await manager.windowOf('window 2'))?.settle();
  expect(content).toHaveBeenCalledTimes(2);
  // The second death falls within 60 seconds of the first, so nothing reopens and the program ends
  // with status 1.
  shell.emit('gone', false);
  expect(ended).toHaveBeenCalled(); // Only so does a supervisor start it again.
  expect(manager.endStatus).toBe(1);
});
