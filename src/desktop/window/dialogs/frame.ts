import { element, isolated } from '../element';
import { dialogStyle } from './style';

/** What a dialog's content needs: a place to draw in, and how to end with an answer. */
export interface Frame<Result> {
  readonly dialog: HTMLDialogElement;
  answer(result: Result): void;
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
    const answer = (result: Result) => {
      dialog.close();
      host.remove();
      focusedBefore?.focus({ preventScroll: true });
      resolve(result);
    };
    // The page behind must not act on what is typed here.
    for (const event of ['keydown', 'keyup', 'keypress', 'paste', 'copy', 'cut', 'wheel'])
      host.addEventListener(event, (heard) => heard.stopPropagation());
    document.body.append(host);
    draw({ dialog, answer }, options);
    dialog.showModal();
  });
