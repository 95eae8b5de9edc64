import type { Bounds } from '../types';
import { json } from './answers';
import type { Operation } from './fileOperations';
import type { MenuBars } from './menu';
import type { OpenDialogs } from './openDialogs';
import { openExternal } from './openExternal';
import type { OpenPages } from './openPages';
import type { WindowId } from './page';
import { pathsOfFiles } from './pageFiles';
import { UNSEEN_AREA } from './windowOpener';

interface ShellParts {
  readonly pages: OpenPages;
  readonly dialogs: OpenDialogs;
  readonly menuBars: MenuBars;
  readonly headless: boolean;
  /** The page runs and hears what is sent to it. */
  onReady(window: WindowId): void;
  onMoved(window: WindowId, bounds: Bounds): void;
}

/** What pages ask of the shell, beside files. */
export const pageOperations = ({
  pages,
  dialogs,
  menuBars,
  headless,
  onReady,
  onMoved,
}: ShellParts): Readonly<Record<string, Operation>> => ({
  ready: async (_query, body, window) => {
    const page = pages.page(window);
    // From now on its silence counts: what it shows may hang it at once.
    page.lives();
    page.workArea = headless ? UNSEEN_AREA : readJson(body);
    await page.listens();
    await page.keepInSight();
    menuBars.draw(page);
    onReady(window);
    return json(undefined);
  },

  focus: (_query, _body, window) => {
    pages.lastFocused = window;
    return json(undefined);
  },

  moved: async (_query, body, window) => {
    const page = pages.page(window);
    if (!headless) page.workArea = readJson(body);
    onMoved(window, await page.moved());
    return json(undefined);
  },

  /** Lets the text field that has the focus do what its user chose in a menu. */
  edit: async (query, _body, window) => {
    await pages.page(window).edit(query.get('action') ?? '');
    return json(undefined);
  },

  menu: (query, _body, window) => {
    menuBars.choose(window, Number(query.get('id')));
    return json(undefined);
  },

  answer: (query, body) => {
    dialogs.answer(Number(query.get('number')), readJson(body));
    return json(undefined);
  },

  filePaths: async (query, _body, window) => {
    const files = { number: Number(query.get('number')), count: Number(query.get('count')) };
    return json(await pathsOfFiles(pages.page(window), files));
  },

  /** Requests arrive in the order sent: this one is the last of those before it. */
  heard: (_query, _body, window) => {
    pages.get(window)?.lives();
    return json(undefined);
  },

  openExternal: async (query) => json(await openExternal(query.get('address') ?? '')),
});

const readJson = (body: Uint8Array) => JSON.parse(new TextDecoder().decode(body));
