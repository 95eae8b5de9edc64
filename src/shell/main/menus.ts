/*
 * Builds the menu bar as plain data and performs nothing itself. A click passes the entry's
 * request name to the callback given by the caller, so this code needs no window. Three small
 * helpers make the entries, and the options decide which entries exist, which are without a click
 * and which keys they have.
 */
import type { MenuItem } from '../../desktop/main/menu';
import type { EditCommand } from '../../messages/toWindow';

/** Everything that a window's menu can ask for. */
export type MenuRequest =
  | 'new'
  | 'open'
  | 'save'
  | 'duplicateFile'
  | 'close'
  | 'quit'
  | 'print'
  | 'printLast'
  | EditCommand
  | 'reload'
  | 'home'
  | 'preferences'
  | 'updates'
  | 'fullScreen'
  | 'logs'
  | 'temporaryFiles'
  | 'website';

interface MenuOptions {
  readonly isHome: boolean;
  readonly mac: boolean;
  /** A run from the source files, which may reload its pages. */
  readonly development: boolean;
}

/** The menu bar of a window; a chosen entry hands its request over. */
export const buildMenu = (
  { isHome, mac, development }: MenuOptions,
  request: (request: MenuRequest) => void,
): MenuItem[] => {
  // The name is checked against `MenuRequest`, so an entry can't ask for something unknown.
  const item = (label: string, name: MenuRequest, accelerator?: string): MenuItem => ({
    label,
    accelerator,
    click: () => request(name),
  });
  // In Home the entry keeps its label and key but loses its click, since there is no design to act
  // on. The second spread must come last to overwrite the click; for a design it spreads false,
  // which adds nothing.
  const forDesign = (...entry: Parameters<typeof item>): MenuItem => ({
    ...item(...entry),
    ...(isHome && { click: undefined }),
  });
  /** In a text field, the browser does it. */
  const editing = (
    label: string,
    name: Exclude<EditCommand, 'duplicate'>,
    accelerator: string,
  ): MenuItem => ({
    ...item(label, name, accelerator),
    edit: name,
  });
  // One object serves as each separator, so changing it in one place would change all of them.
  const separator: MenuItem = { type: 'separator' };

  const application: MenuItem = {
    label: 'Tavrel',
    submenu: [
      item('Check for Updates...', 'updates'),
      separator,
      item('Preferences...', 'preferences', 'CmdOrCtrl+,'),
      separator,
      item('Quit', 'quit', 'CmdOrCtrl+Q'),
    ],
  };
  const file: MenuItem = {
    label: '&File',
    submenu: [
      item('New', 'new', 'CmdOrCtrl+N'),
      item('&Open', 'open', 'CmdOrCtrl+O'),
      separator,
      forDesign('&Save', 'save', 'CmdOrCtrl+S'),
      forDesign('&Duplicate', 'duplicateFile', 'Shift+CmdOrCtrl+S'),
      item('&Close', 'close', 'CmdOrCtrl+W'),
      separator,
      forDesign('&Print', 'print', 'CmdOrCtrl+P'),
      item('&Print Last', 'printLast', 'CmdOrCtrl+L'),
    ],
  };
  // Duplicate is a plain `item` without `edit`, because a text field has no such command of its
  // own.
  const edit: MenuItem = {
    label: 'Edit',
    submenu: [
      editing('Undo', 'undo', 'CmdOrCtrl+Z'),
      editing('Redo', 'redo', mac ? 'Shift+CmdOrCtrl+Z' : 'CmdOrCtrl+Y'),
      separator,
      editing('Cut', 'cut', 'CmdOrCtrl+X'),
      editing('Copy', 'copy', 'CmdOrCtrl+C'),
      editing('Paste', 'paste', 'CmdOrCtrl+V'),
      item('Duplicate', 'duplicate', 'CmdOrCtrl+D'),
      separator,
      editing('Select All', 'selectAll', 'CmdOrCtrl+A'),
    ],
  };
  // Outside development an empty array is spread, so neither the Reload entry nor its key exists.
  const view: MenuItem = {
    label: '&View',
    submenu: [
      ...(development ? [item('&Reload', 'reload', 'CmdOrCtrl+R')] : []),
      item('Home', 'home'),
      separator,
      item('Toggle &Full Screen', 'fullScreen', mac ? 'Ctrl+CmdOrCtrl+F' : 'F11'),
      item('Show Logs', 'logs'),
      item('Show Temp Files', 'temporaryFiles'),
    ],
  };
  const help: MenuItem = { label: 'Help', submenu: [item('Learn More', 'website')] };
  // The application menu comes first and only on a Mac; elsewhere its entries, Quit and
  // Preferences among them, are in no menu here.
  return [...(mac ? [application] : []), file, edit, view, help];
};
