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
import { ORIGIN } from './answers';
import { type Browser, startBrowser } from './browser';
import { browserLine, type ConsoleLine, consoleLine, exceptionLine } from './consoleText';
import { whenRebuilt } from './development';
import { forgetPages } from './forgetPages';
import { MenuBars, type MenuItem } from './menu';
import { MessageBoxes } from './messageBoxes';
import { OpenDialogs } from './openDialogs';
import { OpenPages } from './openPages';
import type { Page, WindowId, WindowOptions } from './page';
import { chosenFiles, copiedFiles } from './pageFiles';
import { pageOperations } from './pageOperations';
import { answerRequests } from './requests';
import { hasSystemFileDialog } from './systemDialogs';
import { showSystemMessage } from './systemMessage';
import { WindowOpener } from './windowOpener';

export type { WindowId };

interface ShellOptions {
  /** The browser's own profile: nobody else uses this folder. */
  readonly dataDir: string;
  /** The folder of the built page. */
  readonly pages: string;
  /** Windows exist and work, but nobody sees them. */
  readonly headless: boolean;
  /** Where the first window will stand, if that is known. */
  readonly firstPlace?: Promise<Bounds | null>;
  /** Answers a message of a page. */
  message(name: string, payload: unknown, window: WindowId): Promise<unknown>;
}

interface ShellEvents {
  /** The page runs and hears what is sent to it; again after each reload. */
  ready: [window: WindowId];
  /** The user wants to close the window. It stays until `close`. */
  closeRequest: [window: WindowId];
  closed: [window: WindowId];
  /** The page has died, as happens when memory is short. It loads again. */
  died: [window: WindowId];
  /** A new window stands before the others. */
  windowInFront: [window: WindowId];
  bounds: [window: WindowId, bounds: Bounds];
  console: [window: WindowId, line: ConsoleLine];
  /** The browser has ended, and with it every window; `closed` follows for each. `openWindow` starts it again. */
  gone: [expected: boolean];
}

/** A page that dies soon after another death would do so again at once. */
const PAUSE_MS = 10_000;

/** How long a closing page may take to say what it still holds. */
const HEAR_OUT_MS = 2000;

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
  readonly #pages = new OpenPages();
  readonly #opener: WindowOpener;
  readonly #dialogs = new OpenDialogs();
  readonly #boxes = new MessageBoxes(this.#pages, this.#dialogs, {
    openForMessage: (bounds) => this.#opener.open('/message', '', { bounds }),
    close: (window) => this.close(window),
    covered: () => new Promise((resolve) => this.once('windowInFront', () => resolve(null))),
  });
  readonly #menuBars = new MenuBars();
  #browser: Promise<Browser> | undefined;
  #quitting = false;

  constructor(options: ShellOptions) {
    super();
    this.#options = options;
    const { dataDir, headless } = options;
    this.#opener = new WindowOpener(this.#pages, {
      dataDir,
      headless,
      browser: () => this.start(),
    });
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
    const { id } = await this.#opener.open('/', route, options);
    if (options.show !== false) {
      this.#pages.lastFocused = id;
      this.emit('windowInFront', id);
    }
    return id;
  }

  async show(window: WindowId): Promise<void> {
    await this.#pages.page(window).show();
    this.#pages.lastFocused = window;
  }

  /** A window that is open, with its place on the screen. */
  page(window: WindowId): Page {
    return this.#pages.page(window);
  }

  async setTitle(window: WindowId, title: string): Promise<void> {
    this.#pages.page(window).title = title;
    await this.send(window, 'desktop:title', title);
  }

  /** Delivers a message to the window's page as soon as that listens. Messages arrive in the order sent. */
  send(window: WindowId, message: string, payload?: unknown): Promise<void> {
    return this.#pages.page(window).send(message, payload);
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
    const page = this.#pages.page(window);
    page.reloading = true;
    await page.command('Page.reload');
  }

  reloadAll(): void {
    for (const window of this.#pages.keys()) this.reload(window).catch(() => {});
  }

  /** Sets the menu bar that the page draws. */
  setMenu(window: WindowId, menu: readonly MenuItem[]): void {
    this.#menuBars.set(this.#pages.page(window), menu);
  }

  /** Without a window, the one that the user worked in last shows the box; without any, a small one opens for it. */
  messageBox(window: WindowId | null, options: MessageBoxOptions): Promise<MessageBoxResult> {
    return this.#boxes.show(window, options);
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
    const filePaths = await chosenFiles(parent, options);
    return { canceled: filePaths.length === 0, filePaths };
  }

  /** The paths of the files that the user copied in the system's file manager. */
  async clipboardFiles(window: WindowId): Promise<string[]> {
    return copiedFiles(this.#pages.page(window));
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
    forgetPages(this.#options.dataDir);
  }

  async #startBrowser(): Promise<Browser> {
    const { dataDir, headless, firstPlace, pages, message } = this.#options;
    // Left by a program that was killed.
    forgetPages(dataDir);
    const browser = await startBrowser(dataDir, {
      headless,
      use: 'windows',
      firstPlace: await firstPlace,
    });
    const { connection } = browser;
    browser.process.once('exit', () => this.#gone());
    this.#opener.browserStarted(browser);
    connection.on('Target.targetDestroyed', ({ targetId }) => this.#disappeared(targetId));
    connection.on('Target.targetCrashed', ({ targetId }) => this.#crashed(targetId));
    connection.on('Page.javascriptDialogOpening', ({ type }, session) => this.#browserAsks(type, session));
    connection.on('Runtime.consoleAPICalled', (event, session) => this.#log(session, consoleLine(event)));
    connection.on('Runtime.exceptionThrown', (event, session) => this.#log(session, exceptionLine(event)));
    connection.on('Log.entryAdded', (event, session) => this.#log(session, browserLine(event)));
    answerRequests(connection, pages, {
      message,
      operations: pageOperations({
        pages: this.#pages,
        dialogs: this.#dialogs,
        menuBars: this.#menuBars,
        headless,
        onReady: (window) => this.emit('ready', window),
        onMoved: (window, bounds) => this.emit('bounds', window, bounds),
      }),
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

  #disappeared(window: WindowId): void {
    const page = this.#pages.get(window);
    if (!page) return;
    this.#pages.remove(page);
    this.#dialogs.cancel(page);
    this.#menuBars.delete(window);
    this.emit('closed', window);
  }

  #crashed(window: WindowId): void {
    const page = this.#pages.get(window);
    if (!page) return;
    console.warn(`Shell: the page "${page.title}" has died`);
    const pause = performance.now() - page.diedAt < 2 * PAUSE_MS ? PAUSE_MS : 0;
    page.died();
    this.emit('died', window);
    setTimeout(() => {
      if (this.#pages.get(window) !== page) return;
      this.reload(window).catch((error: Error) => {
        console.warn(`Shell: window ${window} did not load again: ${error.message}`);
        this.#crashed(window);
      });
    }, pause);
  }

  /** The browser asks whether to leave a page. The answer is no: what happens next is up to the application. */
  #browserAsks(type: Protocol.Page.DialogType, session?: string): void {
    const page = this.#pages.ofSession(session);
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
    const page = this.#pages.ofSession(session);
    if (page) this.emit('console', page.id, line);
  }

  #parent(window: WindowId | null): Page {
    const parent = window ? this.#pages.page(window) : this.#pages.current;
    if (!parent) throw new Error('No window is open that could show the dialog');
    return parent;
  }

  #gone(): void {
    const expected = this.#quitting || this.#pages.size === 0;
    if (!expected) console.warn('Shell: the browser has ended unexpectedly');
    this.#browser = undefined;
    this.#opener.browserEnded();
    this.emit('gone', expected);
    for (const window of [...this.#pages.keys()]) this.#disappeared(window);
  }
}
