import { element, isolated } from '../element';
import { keepBrowserKeyAway } from '../keys';
import { dialogStyle } from './style';

/** What a dialog's content needs: a place to draw in, and how to end with an answer. */
export interface Frame<Result> {
  readonly dialog: HTMLDialogElement;
  answer(result: Result): void;
  /** What Escape answers. */
  cancelled: () => Result;
}

/** Opens a dialog above the page, and above other dialogs; resolves with its answer. */
export const openDialog = <Result, Options>(
  draw: (frame: Frame<Result>, options: Options) => void,
  options: Options,
): Promise<Result> =>
  new Promise((resolve) => {
    const focusedBefore = document.activeElement as HTMLElement | null;
    const host = element('desktop-dialog' as 'div');
    const dialog = element('dialog');
    isolated(host, dialogStyle).append(dialog);
    // At once: the next key may be for the page already.
    const end = (result: Result) => {
      dialog.close();
      host.remove();
      focusedBefore?.focus({ preventScroll: true });
      resolve(result);
    };
    const frame: Frame<Result> = {
      dialog,
      answer: end,
      cancelled: () => {
        throw new Error('The dialog has no answer for Escape');
      },
    };
    dialog.addEventListener('close', () => host.isConnected && end(frame.cancelled()));
    // The page behind must not act on what is typed here.
    for (const event of ['keydown', 'keyup', 'keypress', 'paste', 'copy', 'cut', 'wheel'])
      host.addEventListener(event, (heard) => heard.stopPropagation());
    host.addEventListener('keydown', (event) => {
      keepBrowserKeyAway(event);
      if (event.key !== 'Escape' || event.defaultPrevented) return;
      // The browser does so too, but not when it believes that the user never asked for the dialog.
      event.preventDefault();
      end(frame.cancelled());
    });
    document.body.append(host);
    draw(frame, options);
    dialog.showModal();
  });
