import { isMac } from './accelerator';
import { shortcutKey } from './shortcutKey';

/** Keys that a text field or the system handles; all other combinations belong to the application. */
const editingKeys = new Set([
  'a',
  'c',
  'v',
  'x',
  'y',
  'z',
  'arrowleft',
  'arrowright',
  'arrowup',
  'arrowdown',
  'home',
  'end',
  'backspace',
  'delete',
  'insert',
  'enter',
  'tab',
]);

/** On macOS these reach the system's menu, which the application cannot replace. */
const macKeys = new Set(['q', 'h', 'm', '`']);

/** Keeps a key from the browser's own shortcuts (new tab, reload, find, zoom, ...). */
export const keepBrowserKeyAway = (event: KeyboardEvent): void => {
  const key = shortcutKey(event);
  const command = isMac ? event.metaKey : event.ctrlKey;
  const isShortcut = command && !event.altKey && !editingKeys.has(key) && !(isMac && macKeys.has(key));
  const isHistory = event.altKey && ['arrowleft', 'arrowright', 'home'].includes(key);
  if (isShortcut || isHistory || /^f\d+$/.test(key)) event.preventDefault();
};

/** Last of all: the application hears its keys before. */
export const keepBrowserKeysAway = (): void => {
  addEventListener('keydown', keepBrowserKeyAway);
  // Ctrl and the wheel would enlarge the whole page.
  addEventListener('wheel', (event) => event.ctrlKey && event.preventDefault(), { passive: false });
  // The mouse's buttons for going back and forth.
  addEventListener('mouseup', (event) => event.button > 2 && event.preventDefault());
};
