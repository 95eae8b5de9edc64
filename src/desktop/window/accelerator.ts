import { shortcutKey } from './shortcutKey';

/** A key with its modifiers, as menus write it: "Shift+CmdOrCtrl+S". */
interface Accelerator {
  readonly control: boolean;
  readonly alt: boolean;
  readonly shift: boolean;
  /** In lower case, as keyboard events name it. */
  readonly key: string;
}

export const isMac = navigator.platform.startsWith('Mac');

const parse = (text: string): Accelerator => {
  const parts = text.toLowerCase().split('+');
  return {
    control: parts.some((part) => ['cmdorctrl', 'ctrl', 'command', 'cmd'].includes(part)),
    alt: parts.includes('alt'),
    shift: parts.includes('shift'),
    key: parts.at(-1) ?? '',
  };
};

export const matchesAccelerator = (event: KeyboardEvent, text: string): boolean => {
  const { control, alt, shift, key } = parse(text);
  return (
    shortcutKey(event) === key &&
    (isMac ? event.metaKey : event.ctrlKey) === control &&
    event.altKey === alt &&
    event.shiftKey === shift
  );
};

/** As the user's system writes it: "Ctrl+Shift+S" or "⇧⌘S". */
export const acceleratorText = (text: string): string => {
  const { control, alt, shift, key } = parse(text);
  const name = key.length === 1 ? key.toUpperCase() : key.replace(/^./, (letter) => letter.toUpperCase());
  if (isMac) return `${alt ? '⌥' : ''}${shift ? '⇧' : ''}${control ? '⌘' : ''}${name}`;
  return `${control ? 'Ctrl+' : ''}${alt ? 'Alt+' : ''}${shift ? 'Shift+' : ''}${name}`;
};
