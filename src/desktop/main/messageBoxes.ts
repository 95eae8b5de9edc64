import type { Bounds, MessageBoxOptions, MessageBoxResult } from '../types';
import type { OpenDialogs } from './openDialogs';
import type { OpenPages } from './openPages';
import type { Page, WindowId } from './page';

/** Where a question stands that no other window can ask. */
const SMALL_WINDOW: Bounds = { x: 200, y: 200, width: 560, height: 300 };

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
    const own = await this.windows.openForMessage(SMALL_WINDOW);
    const result = await Promise.race([this.dialogs.ask(own, 'message', options), covered]).finally(() =>
      this.windows.close(own.id),
    );
    // The window that now hides the small one shows the box itself.
    return result ?? this.show(null, options);
  }
}
