import type { DrawnMenuItem, EditAction } from '../types';
import type { Page, WindowId } from './page';

/** An entry of a window's menu bar. `&` in a label marks its access key; accelerators read "CmdOrCtrl+S". */
export type MenuItem =
  | { readonly type: 'separator' }
  | {
      readonly label: string;
      readonly accelerator?: string;
      /** Without it, the entry is grey. */
      readonly click?: () => void;
      /** While a text field has the focus it does this itself; otherwise `click` runs. */
      readonly edit?: EditAction;
      readonly submenu?: readonly MenuItem[];
    };

/** The menu bars that the pages draw. */
export class MenuBars {
  readonly #bars = new Map<WindowId, ReturnType<typeof drawn>>();

  set(page: Page, menu: readonly MenuItem[]): void {
    const before = this.#bars.get(page.id);
    const next = drawn(menu);
    this.#bars.set(page.id, next);
    if (JSON.stringify(before?.items) !== JSON.stringify(next.items)) this.draw(page);
  }

  draw(page: Page): void {
    const bar = this.#bars.get(page.id);
    // Nobody misses it in a window that closes before it arrives.
    if (bar) page.send('desktop:menu', bar.items).catch(() => {});
  }

  /** Does what an entry, named by its number, is there for. */
  choose(window: WindowId, id: number): void {
    this.#bars.get(window)?.clicks[id]?.();
  }

  delete(window: WindowId): void {
    this.#bars.delete(window);
  }
}

const drawn = (menu: readonly MenuItem[]) => {
  const clicks: (() => void)[] = [];
  const draw = (item: MenuItem): DrawnMenuItem => {
    if ('type' in item) return { label: '', separator: true };
    const { label, accelerator, edit, submenu, click } = item;
    if (submenu) return { label, submenu: submenu.map(draw) };
    clicks.push(() => click?.());
    return { label, accelerator, edit, id: clicks.length - 1, isDisabled: !click };
  };
  return { items: menu.map(draw), clicks };
};
