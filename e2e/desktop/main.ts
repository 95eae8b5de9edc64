/*
 * Runs a shell that its own pages steer by name, and keeps one list of what has happened for them
 * to fetch. A message is one of three special names, an operation of the shell, or an operation of
 * the window that its first value gives. The event handlers are set before the first window opens,
 * so what that window reports is listed too. A process that isn't the owner exits before it starts
 * a shell.
 */
import { join } from 'node:path';
import { isHeadless } from '../../src/desktop/main/browser';
import { folders } from '../../src/desktop/main/folders';
import type { MenuItem } from '../../src/desktop/main/menu';
import { startShell, type WindowId } from '../../src/desktop/main/shell';
import { singleInstance } from '../../src/desktop/main/singleInstance';

// A program that only has windows: its page may call every operation of the shell and of its windows by name.

const events: unknown[][] = [];
const owner = await singleInstance(folders().userData, (start) => events.push(['start', start.argv]));
if (!owner) process.exit(0);

const shell = await startShell({
  dataDir: join(folders().userData, 'browser'),
  pages: join(import.meta.dirname, 'page'),
  headless: isHeadless(process.argv),
  // The shell is looked in first, so a name that it shares with a window goes to the shell. For a
  // window's operation, ['this window', 5] becomes a call with 5 on the window that this message
  // came with.
  message: async (name, payload, window) => {
    if (name === 'events') return events;
    if (name === 'keepOpen') return void keptOpen.add(window);
    if (name === 'testMenu') return shell.setMenu(window, menu);
    const values = (payload as unknown[]).map((value) => (value === 'this window' ? window : value));
    type Operations = Record<string, (...values: unknown[]) => unknown>;
    if (name in shell) return (shell as unknown as Operations)[name](...values);
    const [id, ...others] = values;
    return (shell.page(id as WindowId) as unknown as Operations)[name](...others);
  },
});

const keptOpen = new Set<WindowId>();
const entry = (label: string) => ({ label, click: () => void events.push(['chosen', label]) });
const menu: MenuItem[] = [
  {
    label: '&File',
    submenu: [
      entry('New'),
      { type: 'separator' },
      { ...entry('Duplicate'), accelerator: 'Shift+CmdOrCtrl+S' },
    ],
  },
  { label: 'Edit', submenu: [{ ...entry('Copy'), accelerator: 'CmdOrCtrl+C', edit: 'copy' }] },
];
for (const name of ['ready', 'closed', 'bounds', 'console', 'gone'] as const)
  shell.on(name, (...values: unknown[]) => {
    events.push([name, ...values]);
    console.log(name, ...values);
  });
shell.on('gone', () => openHome());
// A window stays in keptOpen once it's there, so each later request to close it is only listed.
shell.on('closeRequest', (window) => {
  events.push(['closeRequest', window]);
  if (!keptOpen.has(window)) shell.close(window);
});
process.on('SIGTERM', async () => {
  await shell.quit();
  process.exit(0);
});

const openHome = () =>
  shell.openWindow('/home', {
    bounds: { x: 40, y: 30, width: 900, height: 700 },
    minSize: { width: 800, height: 600 },
  });
await openHome();
