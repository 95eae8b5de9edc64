import type { DialogKind, Dialogs } from '../types';
import type { Page } from './page';

/** The dialogs that pages draw at the moment, until each has its answer. */
export class OpenDialogs {
  readonly #open = new Map<number, { page: Page; shown: boolean; answer(result: unknown): void }>();
  #lastNumber = 0;

  /** Has the page draw a dialog. A window that closes or loads again meanwhile cancels it. */
  async ask<K extends DialogKind>(
    page: Page,
    kind: K,
    options: Dialogs[K]['options'],
  ): Promise<Dialogs[K]['result']> {
    const number = ++this.#lastNumber;
    const answered = new Promise<Dialogs[K]['result'] | null>((resolve) => {
      this.#open.set(number, { page, shown: false, answer: resolve as (result: unknown) => void });
    });
    const show = async () => {
      await page.send('desktop:dialog', { number, kind, options });
      const dialog = this.#open.get(number);
      if (dialog) dialog.shown = true;
      return answered;
    };
    try {
      // A page that goes before it listens never gets the message.
      return (await Promise.race([answered, show()])) ?? cancelled[kind](options);
    } finally {
      this.#open.delete(number);
    }
  }

  answer(number: number, result: unknown): void {
    this.#open.get(number)?.answer(result);
  }

  /** The window has closed. */
  cancel(page: Page): void {
    for (const dialog of this.#open.values()) if (dialog.page === page) dialog.answer(null);
  }

  /** The page loads again: the dialogs that it showed are gone, the others are still to come. */
  cancelShown(page: Page): void {
    for (const dialog of this.#open.values()) if (dialog.page === page && dialog.shown) dialog.answer(null);
  }
}

const cancelled: { [K in DialogKind]: (options: Dialogs[K]['options']) => Dialogs[K]['result'] } = {
  message: ({ buttons = [], cancelId, checkboxChecked = false }) => ({
    response: cancelId ?? Math.max(buttons.length - 1, 0),
    checkboxChecked,
  }),
  save: () => ({ canceled: true, filePaths: [] }),
  open: () => ({ canceled: true, filePaths: [] }),
};
