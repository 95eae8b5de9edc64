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

/** Keeps the browser's own shortcuts (new tab, reload, find, zoom, ...) out of the window. */
export const keepBrowserKeysAway = (): void => {
  addEventListener('keydown', (event) => {
    const key = event.key.toLowerCase();
    const isMac = navigator.platform.startsWith('Mac');
    const command = isMac ? event.metaKey : event.ctrlKey;
    if (command && !event.altKey && !editingKeys.has(key) && !(isMac && macKeys.has(key)))
      event.preventDefault();
    else if (/^f\d+$/.test(key)) event.preventDefault();
    else if (event.altKey && (key === 'arrowleft' || key === 'arrowright' || key === 'home'))
      event.preventDefault();
  });
  // Ctrl and the wheel would enlarge the whole page.
  addEventListener('wheel', (event) => event.ctrlKey && event.preventDefault(), { passive: false });
  // The mouse's buttons for going back and forth.
  addEventListener('mouseup', (event) => event.button > 2 && event.preventDefault());
};
