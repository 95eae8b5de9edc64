import { wait } from '../../lib/promises';
import type { Bounds, MessageBoxOptions, MessageBoxResult } from '../types';
import type { OpenDialogs } from './openDialogs';
import type { OpenPages } from './openPages';
import type { Page, WindowId } from './page';

/** Where a question stands that no other window can ask. */
const SMALL_WINDOW: Bounds = { x: 200, y: 200, width: 560, height: 300 };

/** How long the user waits for a page that hangs before the next question about it. */
const ASK_AGAIN_MS = 60_000;

interface Windows {
  openForMessage(bounds: Bounds): Promise<Page>;
  close(window: WindowId): Promise<void>;
  /** Resolves when a new window stands before the others. */
  covered(): Promise<null>;
}

/** Messages and questions to the user, in the window that they belong to or in a small one of their own. */
export class MessageBoxes {
  constructor(
    private readonly pages: OpenPages,
    private readonly dialogs: OpenDialogs,
    private readonly windows: Windows,
  ) {}

  /** Without a window, the one that the user worked in last shows the box; without any, a small one opens for it. */
  async show(window: WindowId | null, options: MessageBoxOptions): Promise<MessageBoxResult> {
    // Which windows the user sees is only known when asked.
    await Promise.all([...this.pages.values()].map((page) => page.state().catch(() => {})));
    const parent = window ? this.pages.page(window) : this.pages.current;
    if (parent) return this.dialogs.ask(parent, 'message', options);
    const covered = this.windows.covered();
    const result = await this.#inOwnWindow((own) =>
      Promise.race([this.dialogs.ask(own, 'message', options), covered]),
    );
    // The window that now hides the small one shows the box itself.
    return result ?? this.show(null, options);
  }

  /** A page that hangs can't ask whether its window may close. The question goes when the page runs again. */
  async askAboutHanging(page: Page, ended: Promise<void>): Promise<void> {
    const options: MessageBoxOptions = {
      type: 'warning',
      title: `${page.title} does not respond`,
      message:
        'You can wait, or close its window. What was changed there since it was last saved is lost then.',
      buttons: ['Close Window', 'Wait'],
      defaultId: 1,
      cancelId: 1,
    };
    while (page.isHanging && this.pages.has(page.id)) {
      const answer = await this.#inOwnWindow((own) =>
        Promise.race([this.dialogs.ask(own, 'message', options), ended]),
      );
      if (answer?.response === 0) return this.windows.close(page.id);
      await Promise.race([ended, wait(ASK_AGAIN_MS)]);
    }
  }

  async #inOwnWindow<T>(ask: (own: Page) => Promise<T>): Promise<T> {
    const own = await this.windows.openForMessage(SMALL_WINDOW);
    try {
      return await ask(own);
    } finally {
      await this.windows.close(own.id);
    }
  }
}
