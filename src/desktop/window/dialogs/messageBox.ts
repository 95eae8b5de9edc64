/*
 * Draws a message into a dialog frame and turns each way out of it into an answer. A button
 * answers with its index and Escape with that of the cancelling button, both together with the
 * state of the checkbox at that moment. A message with a name is also entered in a map of this
 * module until its dialog closes, which lets other code end it from outside.
 */
import type { MessageBoxOptions, MessageBoxResult } from '../../types';
import { element, icon } from '../element';
import type { Frame } from './frame';

/**
 * Only the inner shapes; `icon` wraps them in the svg. A type that has no entry, such as "none",
 * gives undefined, which `element` leaves out.
 */
const signs: Readonly<Record<string, string>> = {
  error: '<circle cx="12" cy="12" r="10"/><path d="M12 8v4M12 16h.01"/>',
  warning:
    '<path d="m21.7 18-8-14a2 2 0 0 0-3.4 0l-8 14A2 2 0 0 0 4 21h16a2 2 0 0 0 1.7-3M12 9v4M12 17h.01"/>',
  info: '<circle cx="12" cy="12" r="10"/><path d="M12 16v-4M12 8h.01"/>',
};

const named = new Map<string, () => void>();

/** Closes a message that no longer holds, as Escape does. */
export const withdrawMessage = (name: string): void => named.get(name)?.();

/** A title, a message and buttons. Escape means the button that cancels. */
export const drawMessage = (
  frame: Frame<MessageBoxResult>,
  {
    name,
    type = 'none',
    title,
    message,
    detail,
    buttons = [],
    defaultId = 0,
    cancelId,
    checkboxLabel,
    checkboxChecked = false,
  }: MessageBoxOptions,
): void => {
  // Without buttons, both OK and Escape answer 0, unless a `cancelId` says otherwise for Escape.
  const names = buttons.length > 0 ? buttons : ['OK'];
  const check = element('input', { type: 'checkbox', checked: checkboxChecked });
  const result = (response: number) => ({ response, checkboxChecked: check.checked });
  // Must be set here, as the frame's own `cancelled` throws. `??` lets a `cancelId` of 0 count.
  frame.cancelled = () => result(cancelId ?? cancelIdOf(names));

  const { dialog } = frame;
  if (name) {
    named.set(name, () => frame.answer(frame.cancelled()));
    // Answering closes the dialog as well, so the name is given up after a button too.
    dialog.addEventListener('close', () => named.delete(name));
  }
  dialog.setAttribute('role', 'alertdialog');
  // The ids are looked up within the dialog's own shadow root, so they cannot clash with ids of
  // the page.
  dialog.setAttribute('aria-labelledby', title ? 'title' : 'message');
  dialog.setAttribute('aria-describedby', 'message');
  dialog.append(
    element(
      'div',
      { className: `message ${type}` },
      signs[type] && icon(signs[type], 24),
      element(
        'div',
        {},
        title && element('h2', { id: 'title' }, title),
        element('p', { id: 'message' }, message),
        detail && element('p', {}, detail),
        checkboxLabel && element('label', { className: 'check' }, check, checkboxLabel),
      ),
    ),
    element(
      'div',
      { className: 'buttons' },
      ...names.map((name, index) =>
        element(
          'button',
          {
            className: index === defaultId ? 'main' : '',
            autofocus: index === defaultId,
            // The result is built on the click, not while drawing, or it would miss later changes
            // of the checkbox.
            onclick: () => frame.answer(result(index)),
          },
          name,
        ),
      ),
    ),
  );
};

/** Without a word from the caller, the button that says it cancels, else the last one. */
const cancelIdOf = (names: readonly string[]): number => {
  // The whole label must match: Yes, No, Help gives 1, while "Not now" does not count. Retry,
  // Ignore, Abort has no match and gives 2, the last.
  const index = names.findIndex((name) => /^(cancel|no)$/i.test(name));
  return index >= 0 ? index : names.length - 1;
};
