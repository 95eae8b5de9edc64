import type { Page, WindowId } from './page';

/** The pages of all windows, and the one that the user works in. */
export class OpenPages extends Map<WindowId, Page> {
  lastFocused: WindowId | undefined;

  /** The page of a window that has to be there. */
  page(window: WindowId): Page {
    const page = this.get(window);
    if (!page) throw new Error('The window has closed');
    return page;
  }

  ofSession(session?: string): Page | undefined {
    return [...this.values()].find((page) => page.session === session);
  }

  /** The one that the user sees and worked in last. */
  get current(): Page | undefined {
    const seen = [...this.values()].filter((page) => !page.hidden && !page.isHanging);
    return seen.find((page) => page.id === this.lastFocused) ?? seen.at(-1);
  }

  remove(page: Page): void {
    page.gone();
    this.delete(page.id);
    if (this.lastFocused === page.id) this.lastFocused = undefined;
  }
}
