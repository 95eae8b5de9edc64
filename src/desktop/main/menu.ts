import type { DrawnMenuItem, EditAction } from '../types';

/** An entry of a window's menu bar. `&` in a label marks its access key; accelerators read "CmdOrCtrl+S". */
export type MenuItem =
  | { readonly type: 'separator' }
  | {
      readonly label: string;
      readonly accelerator?: string;
      click?(): void;
      /** While a text field has the focus it does this itself; otherwise `click` runs. */
      readonly edit?: EditAction;
      readonly submenu?: readonly MenuItem[];
    };

/** What the page draws, and what happens when one of its entries, named by its number, is chosen. */
export const drawMenu = (
  menu: readonly MenuItem[],
): { drawn: readonly DrawnMenuItem[]; choose: (id: number) => void } => {
  const clicks: (() => void)[] = [];
  const draw = (item: MenuItem): DrawnMenuItem => {
    if ('type' in item) return { label: '', separator: true };
    const { label, accelerator, edit, submenu, click } = item;
    if (submenu) return { label, submenu: submenu.map(draw) };
    clicks.push(() => click?.());
    return { label, accelerator, edit, id: clicks.length - 1 };
  };
  return { drawn: menu.map(draw), choose: (id) => clicks[id]?.() };
};
