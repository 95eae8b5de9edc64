import type { DrawnMenuItem, EditAction } from '../types';
import { acceleratorText, isMac, matchesAccelerator } from './accelerator';
import { callDesktop } from './calls';
import { element, isolated } from './element';
import { shortcutKey } from './shortcutKey';

const style = `
  :host { display: block; flex: none; position: relative; z-index: 100; }
  [role=menubar] {
    display: flex; height: 30px; padding: 0 6px; background: #fff; border-bottom: 1px solid var(--rule);
  }
  [role=menubar] > button { padding: 0 9px; border: 0; background: none; font-size: 14px; }
  [role=menubar] > button:hover, [role=menubar] > [aria-expanded=true] { background: var(--mist); }
  [role=menubar] > button:focus-visible { outline-offset: -2px; }
  [role=menu] {
    position: fixed; min-width: 236px; max-height: calc(100vh - 34px); overflow: auto; padding: 4px;
    border-radius: 8px; background: #fff; box-shadow: 0 8px 24px rgb(27 36 48 / 18%);
  }
  [role=menu] > button {
    display: flex; justify-content: space-between; gap: 24px; width: 100%; height: 28px; padding: 4px 8px;
    border: 0; border-radius: 5px; background: none; text-align: left;
  }
  [role=menu] > button:focus { outline: 0; background: var(--blue); color: #fff; }
  [role=menu] > :disabled { opacity: 0.45; }
  [role=menu] kbd { font: inherit; font-size: 14px; opacity: 0.8; }
  [role=menu] > button:focus kbd { opacity: 1; }
  hr { margin: 4px 0; border: 0; border-top: 1px solid var(--rule); }
  u { text-decoration: none; }
  .keys u { text-decoration: underline; }
`;

let menus: readonly DrawnMenuItem[] = [];
let bar: HTMLElement | undefined;
let popup: HTMLElement | undefined;
/** What had the focus before the menu took it. */
let focusedBefore: HTMLElement | null = null;

/** Draws the window's menu bar, or draws it anew. */
export const drawMenuBar = (items: readonly DrawnMenuItem[]): void => {
  closeMenu();
  menus = items;
  bar ??= makeBar();
  bar.replaceChildren(...menus.map(({ label }, index) => topButton(label, index)));
};

/** Opens the menu for editing text where the user asked for it. */
export const openEditMenu = (x: number, y: number): void => {
  bar ??= makeBar();
  const entry = (label: string, edit: EditAction) => ({ label, edit, id: -1 });
  const items = [entry('Cut', 'cut'), entry('Copy', 'copy'), entry('Paste', 'paste')];
  const separator = { label: '', separator: true };
  openPopup([...items, separator, entry('Select All', 'selectAll')], x, y, 'Edit');
};

const makeBar = (): HTMLElement => {
  const made = element('div', { role: 'menubar', 'aria-label': 'Menu' });
  const host = element('desktop-menu' as 'div');
  isolated(host, style).append(made);
  document.body.prepend(host);
  // The page itself takes the height that the bar leaves.
  document.body.append(
    element('style', {
      textContent: 'body { display: flex; flex-direction: column } #root { flex: 1; min-height: 0 }',
    }),
  );
  addEventListener('keydown', handleKey, true);
  addEventListener('keyup', (event) => event.key === 'Alt' && made.classList.remove('keys'));
  addEventListener('pointerdown', (event) => !event.composedPath().includes(host) && closeMenu(), true);
  addEventListener('blur', () => closeMenu());
  return made;
};

const topButton = (label: string, index: number): HTMLElement =>
  element(
    'button',
    {
      role: 'menuitem',
      tabIndex: index === 0 ? 0 : -1,
      'aria-haspopup': 'menu',
      'aria-expanded': false,
      // The text that is being edited keeps the focus until an entry is reached by key or pointer.
      onpointerdown: (event: PointerEvent) => event.preventDefault(),
      onclick: () => (openIndex() === index ? closeMenu() : openMenu(index)),
      onpointerenter: () => openIndex() >= 0 && openIndex() !== index && openMenu(index),
    },
    ...withAccessKey(label),
  );

/** The letter after "&" is underlined while Alt is held. */
const withAccessKey = (label: string): (Node | string)[] => {
  const [before, after] = label.split('&');
  return after ? [before, element('u', {}, after[0]), after.slice(1)] : [label];
};

const openIndex = (): number =>
  [...(bar?.children ?? [])].findIndex((button) => button.getAttribute('aria-expanded') === 'true');

const openMenu = (index: number): void => {
  const button = bar?.children[index] as HTMLElement | undefined;
  const items = menus[index]?.submenu;
  if (!button || !items) return;
  const { left, bottom } = button.getBoundingClientRect();
  openPopup(items, left, bottom, button.textContent ?? '');
  button.setAttribute('aria-expanded', 'true');
};

const openPopup = (items: readonly DrawnMenuItem[], x: number, y: number, name: string): void => {
  const before = popup ? focusedBefore : (document.activeElement as HTMLElement | null);
  closeMenu();
  focusedBefore = before;
  popup = element('div', { role: 'menu', 'aria-label': name }, ...items.map(menuEntry));
  bar?.after(popup);
  popup.style.left = `${Math.min(x, innerWidth - popup.offsetWidth - 4)}px`;
  popup.style.top = `${Math.min(y, innerHeight - popup.offsetHeight - 4)}px`;
  entries()[0]?.focus();
};

const menuEntry = (item: DrawnMenuItem): HTMLElement =>
  item.separator
    ? element('hr')
    : element(
        'button',
        {
          role: 'menuitem',
          tabIndex: -1,
          disabled: item.isDisabled,
          'data-label': item.label,
          onclick: () => {
            closeMenu();
            choose(item);
          },
          onpointerenter: (event: PointerEvent) => (event.currentTarget as HTMLElement).focus(),
        },
        element('span', {}, ...withAccessKey(item.label)),
        item.accelerator && element('kbd', {}, acceleratorText(item.accelerator)),
      );

const entries = (): HTMLElement[] => [...(popup?.querySelectorAll<HTMLElement>('button:enabled') ?? [])];

const closeMenu = (): void => {
  if (!popup) return;
  for (const button of bar?.children ?? []) button.setAttribute('aria-expanded', 'false');
  popup.remove();
  popup = undefined;
  focusedBefore?.focus({ preventScroll: true });
  focusedBefore = null;
};

/** Editing a text is the text field's own business; everything else the main process decides. */
const choose = ({ id, edit }: DrawnMenuItem): void => {
  if (edit && isForField(edit)) void callDesktop('edit', { action: edit });
  else if (id !== undefined && id >= 0) void callDesktop('menu', { id });
};

/** What is ticked or dragged leaves the keys for texts to the window, as does a field that only waits for letters. */
const TEXT_FIELD =
  'textarea:not([data-keys=label]), input:not([type=checkbox], [type=radio], [type=range], [type=button])';

export const isEditingText = (): boolean => {
  let focused = document.activeElement;
  while (focused?.shadowRoot?.activeElement) focused = focused.shadowRoot.activeElement;
  return focused instanceof HTMLElement && (focused.isContentEditable || focused.matches(TEXT_FIELD));
};

/** Whether editing is the business of what has the focus. */
const isForField = (edit: EditAction): boolean =>
  hasOwnClipboard(edit) || (isEditingText() && !(isHistory(edit) && hasNoSteps()));

const isHistory = (edit: EditAction): boolean => edit === 'undo' || edit === 'redo';

/**
 * A closed list shows what is chosen: nothing has been typed there that could be taken back. What is typed into a field
 * that is marked so becomes steps of the window's own.
 */
const hasNoSteps = (): boolean =>
  Boolean(document.activeElement?.matches('[aria-expanded=false], [data-history]'));

/** What is marked so, such as a table, copies and pastes by the page's own events; a field that waits for letters pastes. */
const hasOwnClipboard = (edit: EditAction): boolean =>
  ['cut', 'copy', 'paste'].includes(edit) &&
  Boolean(
    document.activeElement?.matches(`[data-clipboard]${edit === 'paste' ? ', [data-keys=label]' : ''}`),
  );

const handleKey = (event: KeyboardEvent): void => {
  // A dialog leaves the window's menu out of reach.
  if (document.querySelector('desktop-dialog')) return;
  if (event.key === 'Alt') bar?.classList.add('keys');
  const done = popup ? moveInMenu(event) : openByKey(event) || runAccelerator(event);
  if (!done) return;
  event.preventDefault();
  event.stopImmediatePropagation();
};

const openByKey = (event: KeyboardEvent): boolean => {
  const { key, altKey, ctrlKey, shiftKey } = event;
  // Together with Ctrl, and on macOS, Alt writes letters such as "ę".
  const isAccess = altKey && !ctrlKey && !isMac;
  const index = isAccess ? menus.findIndex(({ label }) => accessKey(label) === shortcutKey(event)) : 0;
  // With Shift, it asks for the menu of what has the focus.
  if (index < 0 || !(isAccess || (key === 'F10' && !shiftKey))) return false;
  openMenu(index);
  return true;
};

/** The letter after "&", else the first one. */
const accessKey = (label: string): string => label.charAt(label.indexOf('&') + 1).toLowerCase();

const runAccelerator = (event: KeyboardEvent): boolean => {
  const items = menus.flatMap(({ submenu = [] }) => submenu);
  const item = items.find(({ accelerator }) => accelerator && matchesAccelerator(event, accelerator));
  // Held keys repeat what edits, but open no window after window.
  if (item && event.repeat && !item.edit) return true;
  // A text field hears its keys from the browser.
  if (!item || (item.edit && isForField(item.edit))) return false;
  choose(item);
  return true;
};

const moveInMenu = (event: KeyboardEvent): boolean => {
  const { key } = event;
  const all = entries();
  const at = all.findIndex((entry) => entry.matches(':focus'));
  const top = openIndex();
  const moves: Readonly<Record<string, () => void>> = {
    ArrowDown: () => all[(at + 1) % all.length].focus(),
    ArrowUp: () => all.at(at <= 0 ? -1 : at - 1)?.focus(),
    Home: () => all[0].focus(),
    End: () => all.at(-1)?.focus(),
    ArrowRight: () => top >= 0 && openMenu((top + 1) % menus.length),
    ArrowLeft: () => top >= 0 && openMenu((top + menus.length - 1) % menus.length),
    Enter: () => all[at]?.click(),
    ' ': () => all[at]?.click(),
    Escape: closeMenu,
    Tab: closeMenu,
  };
  if (Object.hasOwn(moves, key)) moves[key]();
  else all.find((entry) => accessKey(entry.dataset.label ?? '') === shortcutKey(event))?.click();
  return true;
};
