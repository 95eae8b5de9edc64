import { spawn } from 'node:child_process';
import { EventEmitter } from 'node:events';
import type { Protocol } from 'devtools-protocol/types/protocol';
import { wait } from '../../lib/promises';
import type {
  Bounds,
  MessageBoxOptions,
  MessageBoxResult,
  OpenDialogOptions,
  OpenDialogResult,
  SaveDialogOptions,
  SaveDialogResult,
} from '../types';
import { json, ORIGIN } from './answers';
import { type Browser, commonFlags, startBrowser } from './browser';
import { browserLine, type ConsoleLine, consoleLine, exceptionLine } from './consoleText';
import { whenRebuilt } from './development';
import type { Operation } from './fileOperations';
import { EMPTY_PAGE } from './firstWindow';
import { drawMenu, type MenuItem } from './menu';
import { OpenDialogs } from './openDialogs';
import { openExternal } from './openExternal';
import { Page, type WindowId, type WindowOptions } from './page';
import { answerRequests } from './requests';
import { hasSystemFileDialog } from './systemDialogs';
import { showSystemMessage } from './systemMessage';
import { NEW_SIZE, newWindowPlace, placeInSight, roomUnderTitle, sizeAtLeast } from './windowPlace';

export { isHeadless } from './browser';
export { openExternal, showInFolder } from './openExternal';
export type { Bounds, ConsoleLine, MenuItem, MessageBoxOptions, WindowId, WindowOptions };

export interface ShellOptions {
  /** The browser's own profile: nobody else uses this folder. */
  readonly dataDir: string;
  /** The folder of the built page. */
  readonly pages: string;
  /** Windows exist and work, but nobody sees them. */
  readonly headless: boolean;
  /** Where the first window will stand, if that is known. */
  readonly firstPlace?: Bounds;
  /** Answers a message of a page. */
  message(name: string, payload: unknown, window: WindowId): Promise<unknown>;
}

interface ShellEvents {
  /** The page runs and hears what is sent to it; again after each reload. */
  ready: [window: WindowId];
  /** The user wants to close the window. It stays until `close`. */
  closeRequest: [window: WindowId];
  closed: [window: WindowId];
  /** The page has died and loads again. */
  crashed: [window: WindowId];
  focus: [window: WindowId];
  /** A new window stands before the others. */
  windowInFront: [window: WindowId];
  bounds: [window: WindowId, bounds: Bounds];
  console: [window: WindowId, line: ConsoleLine];
  /** The browser has ended, and with it every window; `closed` follows for each. `openWindow` starts it again. */
  gone: [expected: boolean];
}

/** Room for windows where no display is. */
const UNSEEN_AREA: Bounds = { x: 0, y: 0, width: 1920, height: 1080 };

/** How long a closing page may take to say what it still holds. */
const HEAR_OUT_MS = 2000;

/** How long a page may take to open another window. */
const MOST_BUSY_MS = 500;

/** How long the user waits for a page that hangs before the next question about it. */
const ASK_AGAIN_MS = 60_000;

/** A window that was asked for and has not appeared yet. */
interface Opening {
  readonly options: WindowOptions;
  opened(page: Page): void;
  failed(error: Error): void;
}

/** Starts the browser that shows the windows. Fails with a sentence for the user when there is none. */
export const startShell = async (options: ShellOptions): Promise<Shell> => {
  if (options.headless)
    console.info('Tavrel runs without a display: its windows work, but nobody sees them.');
  const shell = new Shell(options);
  try {
    await shell.start();
  } catch (error) {
    if (!options.headless) await showSystemMessage((error as Error).message);
    throw error;
  }
  if (process.env.TAVREL_DEV === '1') whenRebuilt(options.pages, () => shell.reloadAll());
  return shell;
};

/** Opens windows and speaks with their pages. Knows nothing of what they show. */
export class Shell extends EventEmitter<ShellEvents> {
  readonly #options: ShellOptions;
  readonly #pages = new Map<WindowId, Page>();
  readonly #opening = new Map<string, Opening>();
  readonly #dialogs = new OpenDialogs();
  readonly #menus = new Map<WindowId, ReturnType<typeof drawMenu>>();
  readonly #crashes = new Map<WindowId, number>();
  #browser: Promise<Browser> | undefined;
  /** The window that the browser started with, until it is used. */
  #first: Browser['first'];
  /** Of the display on which the first window opened. */
  #workArea = UNSEEN_AREA;
  #quitting = false;
  #lastNumber = 0;
  #lastFocused: WindowId | undefined;

  constructor(options: ShellOptions) {
    super();
    this.#options = options;
  }

  /** Starts the browser unless it runs. */
  start(): Promise<Browser> {
    this.#browser ??= this.#startBrowser().catch((error) => {
      this.#browser = undefined;
      throw error;
    });
    return this.#browser;
  }

  /** Opens a window at a place of the page, such as "/home"; resolves when the window can be reached. */
  async openWindow(route = '', options: WindowOptions = {}): Promise<WindowId> {
    const window = await this.#open(`${ORIGIN}/`, route, options);
    if (options.show !== false) {
      this.#lastFocused = window;
      this.emit('windowInFront', window);
    }
    return window;
  }

  /** Runs a page that never gets a window. */
  openBackground(route: string): Promise<WindowId> {
    return this.#open(`${ORIGIN}/`, route, {}, true);
  }

  async show(window: WindowId): Promise<void> {
    await this.#page(window).show();
    this.#lastFocused = window;
  }

  hide(window: WindowId): Promise<void> {
    return this.#page(window).hide();
  }

  minimize(window: WindowId): Promise<void> {
    return this.#page(window).minimize();
  }

  state(window: WindowId): Promise<'shown' | 'hidden' | 'minimized'> {
    return this.#page(window).state();
  }

  getBounds(window: WindowId): Promise<Bounds> {
    return this.#page(window).getBounds();
  }

  setBounds(window: WindowId, bounds: Bounds): Promise<void> {
    return this.#page(window).setBounds(bounds);
  }

  /** Switches between full screen and window when no state is given. */
  setFullScreen(window: WindowId, full?: boolean): Promise<void> {
    return this.#page(window).setFullScreen(full);
  }

  async setTitle(window: WindowId, title: string): Promise<void> {
    this.#page(window).title = title;
    await this.send(window, 'desktop:title', title);
  }

  /** Where windows can stand on every display. Any open window can tell. */
  async displays(): Promise<Bounds[]> {
    const [page] = this.#pages.values();
    if (!page) throw new Error('No window is open');
    const displays = (await page.evaluate(
      'getScreenDetails().then(({ screens }) => screens.map(({ left, top, width, height }) => ({ x: left, y: top, width, height })))',
    )) as Bounds[];
    return displays.map((display) => roomUnderTitle(display));
  }

  /** Delivers a message to the window's page as soon as that listens. Messages arrive in the order sent. */
  send(window: WindowId, message: string, payload?: unknown): Promise<void> {
    return this.#page(window).send(message, payload);
  }

  /** Closes the window without asking. */
  async close(window: WindowId): Promise<void> {
    if (!this.#pages.has(window)) return;
    const { connection } = await this.start();
    const closed = new Promise<void>((resolve) => {
      const listener = (id: WindowId) => {
        if (id !== window) return;
        this.off('closed', listener);
        resolve();
      };
      this.on('closed', listener);
    });
    await connection.send('Target.closeTarget', { targetId: window });
    await closed;
  }

  async reload(window: WindowId): Promise<void> {
    const page = this.#page(window);
    page.reloading = true;
    await page.command('Page.reload');
  }

  reloadAll(): void {
    for (const window of this.#pages.keys()) this.reload(window).catch(() => {});
  }

  /** Sets the menu bar that the page draws. */
  setMenu(window: WindowId, menu: readonly MenuItem[]): void {
    const before = this.#menus.get(window);
    const next = drawMenu(menu);
    this.#menus.set(window, next);
    if (JSON.stringify(before?.drawn) === JSON.stringify(next.drawn)) return;
    this.#sendQuietly(window, 'desktop:menu', next.drawn);
  }

  /** Without a window, the one that the user worked in last shows the box; without any, a small one opens for it. */
  async messageBox(window: WindowId | null, options: MessageBoxOptions): Promise<MessageBoxResult> {
    await Promise.all([...this.#pages.keys()].map((id) => this.state(id).catch(() => {})));
    const parent = window ?? this.#currentWindow();
    if (parent) return this.#dialogs.ask(this.#page(parent), 'message', options);
    const covered = new Promise<null>((resolve) => this.once('windowInFront', () => resolve(null)));
    const result = await this.#inOwnWindow((own) =>
      Promise.race([this.#dialogs.ask(own, 'message', options), covered]),
    );
    // The window that now hides the small one shows the box itself.
    return result ?? this.messageBox(null, options);
  }

  async #inOwnWindow<T>(ask: (own: Page) => Promise<T>): Promise<T> {
    const bounds = { x: 200, y: 200, width: 560, height: 300 };
    const own = await this.#open(`${ORIGIN}/message`, '', { bounds });
    try {
      return await ask(this.#page(own));
    } finally {
      await this.close(own);
    }
  }

  /** A page that hangs can't ask whether its window may close. The question goes when the page runs again. */
  async #askAboutHanging(page: Page, ended: Promise<void>): Promise<void> {
    const options: MessageBoxOptions = {
      type: 'warning',
      title: `${page.title} does not respond`,
      message:
        'You can wait, or close its window. What was changed there since it was last saved is lost then.',
      buttons: ['Close Window', 'Wait'],
      defaultId: 1,
      cancelId: 1,
    };
    while (page.isHanging && this.#pages.has(page.id)) {
      const answer = await this.#inOwnWindow((own) =>
        Promise.race([this.#dialogs.ask(own, 'message', options), ended]),
      );
      if (answer?.response === 0) return this.close(page.id);
      await Promise.race([ended, wait(ASK_AGAIN_MS)]);
    }
  }

  saveDialog(window: WindowId | null, options: SaveDialogOptions = {}): Promise<SaveDialogResult> {
    return this.#dialogs.ask(this.#parent(window), 'save', options);
  }

  /** The desktop's own dialog for files, where the browser opens that; folders are chosen in a drawn one. */
  async openDialog(window: WindowId | null, options: OpenDialogOptions = {}): Promise<OpenDialogResult> {
    const parent = this.#parent(window);
    const isDrawn = this.#options.headless || options.properties?.includes('openDirectory');
    if (isDrawn || !(await hasSystemFileDialog())) return this.#dialogs.ask(parent, 'open', options);
    await this.show(parent.id);
    const multiple = options.properties?.includes('multiSelections') ?? false;
    const extensions = (options.filters ?? []).flatMap((filter) => filter.extensions);
    const accept = extensions.includes('*') ? '' : extensions.map((extension) => `.${extension}`).join();
    const chosen = await parent.evaluate(
      `desktopPage.chooseFiles(${JSON.stringify({ accept, multiple })})`,
      true,
    );
    const { number, count } = chosen as { number: number; count: number };
    const filePaths = await this.#filePaths(parent.id, number, count);
    return { canceled: filePaths.length === 0, filePaths };
  }

  /** The paths of the files that the user copied in the system's file manager. */
  async clipboardFiles(window: WindowId): Promise<string[]> {
    const page = this.#page(window);
    // Keys and commands take different ways into the page: it must listen before the key is sent.
    await page.evaluate('desktopPage.expectPaste()');
    await page.command('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: ['paste'] });
    const { number, count } = (await page.evaluate('desktopPage.pastedFiles()')) as {
      number: number;
      count: number;
    };
    return this.#filePaths(window, number, count);
  }

  /** Ends the browser with all windows, without asking. */
  async quit(): Promise<void> {
    this.#quitting = true;
    const browser = await this.#browser?.catch(() => undefined);
    if (!browser) return;
    const gone = new Promise((resolve) => browser.process.once('exit', resolve));
    if (browser.process.exitCode !== null || browser.process.signalCode !== null) return;
    browser.connection.send('Browser.close').catch(() => {});
    const ended = await Promise.race([gone.then(() => true), wait(3000)]);
    if (!ended) browser.process.kill('SIGKILL');
    await gone;
  }

  async #startBrowser(): Promise<Browser> {
    const { dataDir, headless, firstPlace, pages, message } = this.#options;
    const browser = await startBrowser(dataDir, headless, firstPlace);
    const { connection } = browser;
    browser.process.once('exit', () => this.#gone());
    this.#first = browser.first;
    this.#workArea = browser.first?.workArea ?? UNSEEN_AREA;
    connection.on('Target.targetCreated', ({ targetInfo }) => this.#appeared(browser, targetInfo));
    connection.on('Target.targetInfoChanged', ({ targetInfo }) => this.#appeared(browser, targetInfo));
    connection.on('Target.targetDestroyed', ({ targetId }) => this.#disappeared(targetId));
    connection.on('Target.targetCrashed', ({ targetId }) => this.#crashed(targetId));
    connection.on('Page.javascriptDialogOpening', ({ type }, session) => this.#browserAsks(type, session));
    connection.on('Runtime.consoleAPICalled', (event, session) => this.#log(session, consoleLine(event)));
    connection.on('Runtime.exceptionThrown', (event, session) => this.#log(session, exceptionLine(event)));
    connection.on('Log.entryAdded', (event, session) => this.#log(session, browserLine(event)));
    answerRequests(connection, pages, {
      message,
      operations: this.#operations,
      loads: (window) => {
        const page = this.#pages.get(window);
        if (!page) return;
        page.loads();
        this.#dialogs.cancelShown(page);
      },
    });
    await Promise.all([
      connection.send('Target.setDiscoverTargets', { discover: true }),
      connection.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }),
      connection.send('Browser.setDownloadBehavior', { behavior: 'deny' }),
      connection.send('Browser.grantPermissions', {
        origin: ORIGIN,
        permissions: [
          'clipboardReadWrite',
          'clipboardSanitizedWrite',
          'localFonts',
          'videoCapture',
          'windowManagement',
        ],
      }),
    ]);
    return browser;
  }

  /** What pages ask of the shell, beside files. */
  readonly #operations: Readonly<Record<string, Operation>> = {
    ready: async (_query, body, window) => {
      const page = this.#page(window);
      // From now on its silence counts: what it shows may hang it at once.
      page.lives();
      page.workArea = this.#options.headless ? UNSEEN_AREA : readJson(body);
      await page.listens();
      await this.#keepInSight(page);
      const menu = this.#menus.get(window);
      if (menu) this.#sendQuietly(window, 'desktop:menu', menu.drawn);
      this.emit('ready', window);
      return json(undefined);
    },
    focus: (_query, _body, window) => {
      this.#lastFocused = window;
      this.emit('focus', window);
      return json(undefined);
    },
    moved: async (_query, body, window) => {
      const page = this.#page(window);
      if (!this.#options.headless) page.workArea = readJson(body);
      const bounds = await page.getBounds();
      page.place = bounds;
      const allowed = { ...bounds, ...sizeAtLeast(bounds, page.options.minSize, page.workArea) };
      if (allowed.width !== bounds.width || allowed.height !== bounds.height) await page.setBounds(allowed);
      this.emit('bounds', window, allowed);
      return json(undefined);
    },
    /** Lets the text field that has the focus do what its user chose in a menu. */
    edit: async (query, _body, window) => {
      const commands = [query.get('action') ?? ''];
      await this.#page(window).command('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands });
      return json(undefined);
    },
    menu: (query, _body, window) => {
      this.#menus.get(window)?.choose(Number(query.get('id')));
      return json(undefined);
    },
    answer: (query, body) => {
      this.#dialogs.answer(Number(query.get('number')), readJson(body));
      return json(undefined);
    },
    filePaths: async (query, _body, window) =>
      json(await this.#filePaths(window, Number(query.get('number')), Number(query.get('count')))),
    /** Requests arrive in the order sent: this one is the last of those before it. */
    heard: (_query, _body, window) => {
      this.#pages.get(window)?.lives();
      return json(undefined);
    },
    openExternal: async (query) => json(await openExternal(query.get('address') ?? '')),
  };

  #newPlace(): Bounds {
    const current = this.#pages.get(this.#currentWindow() ?? '');
    const places = [...this.#pages.values()].map(({ place }) => place);
    const opening = [...this.#opening.values()].map(({ options }) => options.bounds);
    const taken = [...places, ...opening].filter((place) => place !== undefined);
    return newWindowPlace(NEW_SIZE, current?.workArea ?? this.#workArea, taken, current?.place);
  }

  /** Of the displays only the first is known yet: a place on another one is seen to when the page is there. */
  #storedPlace(bounds: Bounds): Bounds {
    const { x, y, width, height } = this.#workArea;
    const isHere = bounds.x >= x && bounds.x < x + width && bounds.y >= y && bounds.y < y + height;
    return isHere ? placeInSight(bounds, this.#workArea) : bounds;
  }

  /** A stored place can lie on a display that is no longer there. */
  async #keepInSight(page: Page): Promise<void> {
    if (!page.place || !page.workArea || page.hidden) return;
    const place = placeInSight(page.place, page.workArea);
    if (place !== page.place) await page.setBounds(place);
  }

  #page(window: WindowId): Page {
    const page = this.#pages.get(window);
    if (!page) throw new Error('The window has closed');
    return page;
  }

  async #open(address: string, route: string, options: WindowOptions, background = false): Promise<WindowId> {
    const { command, connection } = await this.start();
    const number = String(++this.#lastNumber);
    const query = new URLSearchParams({ win: number, ...(options.title && { title: options.title }) });
    const url = `${address}?${query}${route && `#${route}`}`;
    const stored = options.bounds && this.#storedPlace(options.bounds);
    const bounds = stored ?? (background ? undefined : (this.#first?.place ?? this.#newPlace()));
    const opened = new Promise<Page>((resolve, reject) => {
      this.#opening.set(number, { options: { ...options, bounds }, opened: resolve, failed: reject });
    });
    if (background) await connection.send('Target.createTarget', { url, hidden: true });
    else if (this.#first) {
      // Showing the page in the window that the browser came with is quicker than opening another.
      const { sessionId } = this.#first;
      this.#first = undefined;
      await connection.send('Page.navigate', { url }, sessionId);
      await connection.send('Target.detachFromTarget', { sessionId });
    } else if (this.#options.headless) {
      await connection.send('Target.createTarget', { url, newWindow: true });
    } else if (!(await this.#openFromPage(url, bounds!))) {
      // This start hands the address to the running browser and ends.
      spawn(command, [...commonFlags(this.#options.dataDir), `--app=${url}`], { stdio: 'ignore' });
    }
    const page = await opened;
    await page.opened();
    return page.id;
  }

  /** A window that another one opens stands in its place from the first moment on. Answers whether one could. */
  async #openFromPage(url: string, { x, y, width, height }: Bounds): Promise<boolean> {
    const page = this.#pages.get(this.#currentWindow() ?? '');
    const features = `popup,noopener,left=${x},top=${y},width=${width},height=${height}`;
    if (!page) return false;
    const opened = page.evaluate(`void open('${url}', '_blank', '${features}')`, true).then(
      () => true,
      () => false,
    );
    // One that is busy keeps no other from opening.
    return Promise.race([opened, wait(MOST_BUSY_MS).then(() => false)]);
  }

  #appeared({ connection }: Browser, { targetId, type, url, openerId }: Protocol.Target.TargetInfo): void {
    if (this.#pages.has(targetId) || url === EMPTY_PAGE) return;
    const number = url.startsWith(ORIGIN) ? new URL(url).searchParams.get('win') : null;
    const wanted = number === null ? undefined : this.#opening.get(number);
    if (wanted) {
      this.#opening.delete(number as string);
      const page = new Page(targetId, wanted.options, connection, this.#options.headless, (hanging, ended) =>
        this.#askAboutHanging(hanging, ended).catch((error: Error) =>
          console.warn(`Shell: ${error.message}`),
        ),
      );
      this.#pages.set(targetId, page);
      wanted.opened(page);
      return;
    }
    // A window that this program did not ask for. One of ours can be blank at first, but no page opens it.
    const isBlank = url === '' || url === 'about:blank';
    if (isBlank && this.#opening.size > 0) return;
    if (type === 'page' && (openerId || !(isBlank || url.startsWith('devtools:'))))
      connection.send('Target.closeTarget', { targetId }).catch(() => {});
  }

  #disappeared(window: WindowId): void {
    const page = this.#pages.get(window);
    if (!page) return;
    page.gone();
    this.#pages.delete(window);
    this.#dialogs.cancel(page);
    this.#menus.delete(window);
    this.#crashes.delete(window);
    if (this.#lastFocused === window) this.#lastFocused = undefined;
    this.emit('closed', window);
  }

  /** A page that died loads again, unless it dies again and again. */
  #crashed(window: WindowId): void {
    if (!this.#pages.has(window)) return;
    console.warn(`Shell: the page of window ${window} has died`);
    this.emit('crashed', window);
    const crashes = (this.#crashes.get(window) ?? 0) + 1;
    this.#crashes.set(window, crashes);
    setTimeout(() => this.#crashes.delete(window), 30_000).unref();
    if (crashes > 3) return;
    this.reload(window).catch((error: Error) =>
      console.warn(`Shell: window ${window} did not load again: ${error.message}`),
    );
  }

  /** The browser asks whether to leave a page. The answer is no: what happens next is up to the application. */
  #browserAsks(type: Protocol.Page.DialogType, session?: string): void {
    const page = this.#pageOfSession(session);
    if (!page) return;
    const leave = type === 'beforeunload' && page.reloading;
    page.command('Page.handleJavaScriptDialog', { accept: leave }).catch(() => {});
    if (type !== 'beforeunload' || leave) return;
    this.#hearOut(page).then(() => {
      if (!this.emit('closeRequest', page.id)) this.close(page.id).catch(() => {});
    });
  }

  /** What the page sent before the user closed it can still be on its way, such as that something was typed. */
  async #hearOut(page: Page): Promise<void> {
    const heard = page.evaluate("fetch('/desktop/heard', { method: 'POST' }).then(() => {})");
    // A page that is busy or dying is closed all the same.
    await Promise.race([heard.catch(() => {}), wait(HEAR_OUT_MS)]);
  }

  #log(session: string | undefined, line: ConsoleLine): void {
    const page = this.#pageOfSession(session);
    if (page) this.emit('console', page.id, line);
  }

  #pageOfSession(session?: string): Page | undefined {
    return [...this.#pages.values()].find((page) => page.session === session);
  }

  /** For messages that nobody misses when the window closes before they arrive. */
  #sendQuietly(window: WindowId, message: string, payload: unknown): void {
    this.send(window, message, payload).catch(() => {});
  }

  /** The window that the user sees and worked in last. */
  #currentWindow(): WindowId | undefined {
    const seen = [...this.#pages.values()].filter((page) => !page.hidden && !page.isHanging);
    return (seen.find((page) => page.id === this.#lastFocused) ?? seen.at(-1))?.id;
  }

  #parent(window: WindowId | null): Page {
    const parent = window ?? this.#currentWindow();
    if (!parent) throw new Error('No window is open that could show the dialog');
    return this.#page(parent);
  }

  /** The paths of files that a page keeps ready under a number. */
  async #filePaths(window: WindowId, number: number, count: number): Promise<string[]> {
    const paths = await Promise.all(
      Array.from({ length: count }, (_, index) =>
        this.#page(window).filePath(`keptFiles.get(${number})[${index}]`),
      ),
    );
    return paths.filter((path) => path !== '');
  }

  #gone(): void {
    const expected = this.#quitting || this.#pages.size === 0;
    if (!expected) console.warn('Shell: the browser has ended unexpectedly');
    this.#browser = undefined;
    this.#first = undefined;
    for (const { failed } of this.#opening.values())
      failed(new Error('The browser ended before the window opened'));
    this.#opening.clear();
    this.emit('gone', expected);
    for (const window of [...this.#pages.keys()]) this.#disappeared(window);
  }
}

const readJson = (body: Uint8Array) => JSON.parse(new TextDecoder().decode(body));
