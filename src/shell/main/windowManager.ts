import { randomUUID } from 'node:crypto';
import type { Shell, WindowId } from '../../desktop/main/shell';
import type { Bounds } from '../../desktop/types';
import { getAppName } from '../../lib/identity';
import { HOME_WINDOW_ID, type NoticesToWindow, type NoticeToWindowName } from '../../messages/toWindow';
import {
  type ActiveBehavior,
  AppWindow,
  type FindPlace,
  tellLostWork,
  type WindowCallback,
} from './appWindow';
import { designsThatFit } from './memory';

const HomeRoute = '/home';

/** How many designs stay open that only other programs use. */
const MOST_REQUESTED = designsThatFit();

export interface NewWindow {
  /** The path of its design; none for an untitled one. */
  readonly name?: string;
  /** The design's file itself: another path to it leads to the same window. */
  readonly file?: string;
  readonly windowUrl?: string;
  /** What it is called while it opens; "Untitled" without. */
  readonly title?: string;
  readonly activeBehavior?: string;
  /** Another program needs the design: without a behaviour, nobody sees the window, and an open one stays as it is. */
  readonly isForRequest?: boolean;
  /** Where a new window opens; the system decides without. */
  readonly place?: FindPlace;
  /** Gives a new window its content, once its page takes work. */
  readonly onNew?: WindowCallback;
  /** Runs with a new window after that, and with one that is open already. */
  readonly onShow?: WindowCallback;
}

/** Owns every window: the designs' and Home, which is made once and hidden instead of closed. */
export class WindowManager {
  /** For a paste in another window. */
  sharedClipboard: string | null = null;
  /** Runs with every window before it opens. */
  onNewWindow: WindowCallback = () => {};
  /** No window is left in sight. */
  onAppWindowsClosed: () => void = () => {};
  /** Runs with a window that has closed or whose page was loaded anew: the work it was given is lost. */
  onLost: WindowCallback = () => {};
  /** Ends the program: nothing holds it back any more. */
  tryQuit: () => void = () => {};
  /** Runs last of all; forgotten when the user keeps a window open. */
  atExit: () => void = () => {};
  /** Where the user last had the Home window. */
  homeBounds: Bounds | null = null;
  /** The user is being asked about unsaved changes before the program ends. */
  quitting = false;
  private homeWindow: AppWindow | null = null;
  private readonly designWindows = new Set<AppWindow>();
  /** The windows that only other programs asked for, the one used last at the end. */
  private readonly requested = new Set<AppWindow>();
  private lastReopening = 0;
  /** What the program ends with: supervisors start it again after anything but 0. */
  endStatus = 0;

  constructor(private readonly shell: Promise<Shell>) {
    shell.then((ready) => this.followWindows(ready)).catch(() => {});
  }

  newWindow(options: NewWindow): AppWindow {
    const { name = randomUUID(), file, windowUrl = '', activeBehavior, place, onNew, onShow } = options;
    const { isForRequest = false, title = 'Untitled' } = options;
    const isQuiet = isForRequest && !activeBehavior;
    const known = this.all().find((window) => window.name === name) ?? (file && this.windowOfFile(file));
    if (known) {
      if (!isForRequest) this.requested.delete(known);
      if (!isQuiet) known.apply(readBehavior(activeBehavior));
      if (onShow) known.whenSettled(onShow);
      return known;
    }
    const behavior = isQuiet ? 'HIDE' : readBehavior(activeBehavior);
    const window = new AppWindow(this.shell, name, windowUrl, title, behavior, place);
    window.file = file ?? null;
    if (name === HOME_WINDOW_ID) this.homeWindow = window;
    else this.designWindows.add(window);
    if (isForRequest) this.requested.add(window);
    window.opened.then(
      () => {
        this.endStatus = 0;
      },
      (error: Error) => {
        if (window.closed) return;
        console.error(`WindowManager: ${name} does not open: ${error.message}`);
        this.endStatus = 1;
        this.forget(window);
      },
    );
    this.onNewWindow(window);
    if (onNew) {
      window.restore = onNew;
      window.whenSettled(onNew);
    }
    if (onShow) window.whenSettled(onShow);
    return window;
  }

  showHomeWindow(callback?: WindowCallback): void {
    this.newWindow({
      name: HOME_WINDOW_ID,
      windowUrl: HomeRoute,
      title: getAppName(),
      place: async () => this.homeBounds,
      onShow: callback,
    });
  }

  /** Brings the application back as macOS expects it: the user's designs, or Home when there is none. */
  activate(): void {
    const designs = [...this.designWindows].filter((window) => !window.hidden || !this.requested.has(window));
    for (const window of designs) window.show();
    if (designs.length === 0) this.showHomeWindow();
  }

  /** The window of a message's sender. A new page can speak before its window is known to be open. */
  async windowOf(id: WindowId): Promise<AppWindow | undefined> {
    if (!this.find(id)) await this.allOpened();
    return this.find(id);
  }

  /** Settles when the platform has every window that was asked for. */
  async allOpened(): Promise<void> {
    await Promise.allSettled(this.all().map((window) => window.opened));
  }

  /** The window that holds the design in this file; links lead to no file of their own. */
  windowOfFile(file: string): AppWindow | undefined {
    return this.all().find((window) => window.file === file);
  }

  /** The window whose design prints the orders of this folder. */
  windowOfOrders(folder: string): AppWindow | undefined {
    return this.all().find((window) => window.orderFolder === folder);
  }

  startCommand(window: AppWindow, onEnd?: () => void): void {
    window.startCommand(onEnd);
    if (this.requested.delete(window)) this.requested.add(window);
  }

  endCommand(window: AppWindow): void {
    window.endCommand();
    void this.closeUnused();
  }

  /** Closes what other programs no longer use and nobody sees. It opens again when it is asked for. */
  async closeUnused(): Promise<void> {
    for (const window of [...this.requested].slice(0, -MOST_REQUESTED)) {
      await window.noticeReturn();
      if (!window.hidden) this.requested.delete(window);
      // A request that comes while it closes must not find it any more.
      else if (window.isIdle && this.requested.delete(window)) {
        console.info(`WindowManager closeUnused ${window.name}`);
        this.designWindows.delete(window);
        window.close();
      }
    }
  }

  /** Resolves when one of the windows that are opening takes work; at once without any. */
  async whenSettled(): Promise<void> {
    const windows = this.all();
    if (windows.length === 0) return;
    await Promise.race(windows.map((window) => new Promise((done) => window.whenSettled(done))));
  }

  /** Whether the user can see any window. Minimised ones and those still opening count. */
  hasWindowInSight(): boolean {
    return this.all().some((window) => !window.hidden);
  }

  sendHome<N extends NoticeToWindowName>(message: N, ...payload: Payload<N>): void {
    this.homeWindow?.send(message, ...payload);
  }

  sendAll<N extends NoticeToWindowName>(message: N, ...payload: Payload<N>): void {
    for (const window of this.all()) window.send(message, ...payload);
  }

  /** Asks for the unsaved changes and prints of one window after another, then ends the program. */
  beforeQuit(): void {
    this.quitting = true;
    const working = this.all().find((window) => window.holdsWork);
    if (!working) {
      this.tryQuit();
      return;
    }
    working.show();
    working.requestClose();
  }

  /** The user keeps a window open. */
  cancelQuit(): void {
    this.quitting = false;
    this.atExit = () => {};
  }

  /** The files of the designs that the user has before him. */
  openDesigns(): readonly string[] {
    return [...this.designWindows].flatMap(({ file, hidden }) => (file && !hidden ? file : []));
  }

  /** The user wants the window gone. Home is only hidden, a changed design asks first. */
  requestClose(window: AppWindow): void {
    if (window !== this.homeWindow) {
      window.requestClose();
      return;
    }
    window.apply('HIDE');
    void this.endWithoutWindows();
  }

  /** Ends the program when no window is left at all, as after a message that had one of its own. */
  endWhenEmpty(): void {
    if (this.all().length === 0) this.onAppWindowsClosed();
  }

  private async endWithoutWindows(): Promise<void> {
    if (this.hasWindowInSight()) return;
    await Promise.all(this.all().map((window) => window.noticeReturn()));
    if (!this.hasWindowInSight()) this.onAppWindowsClosed();
  }

  private all(): AppWindow[] {
    return [...(this.homeWindow ? [this.homeWindow] : []), ...this.designWindows];
  }

  private find(id: WindowId): AppWindow | undefined {
    return this.all().find((window) => window.id === id);
  }

  private followWindows(shell: Shell): void {
    shell.on('closeRequest', (id) => {
      const window = this.find(id);
      if (window) this.requestClose(window);
      // A message that has a window of its own.
      else shell.close(id);
    });
    shell.on('closed', (id) => {
      const window = this.find(id);
      if (window) this.forget(window);
    });
    shell.on('died', (id) => {
      const window = this.find(id);
      if (window?.startLoading()) this.onLost(window);
    });
    shell.on('gone', (expected) => {
      if (!expected) this.reopenAll();
    });
    shell.on('bounds', (id, bounds) => {
      const window = this.find(id);
      if (window && window === this.homeWindow) this.homeBounds = bounds;
      window?.send('windowBounds', bounds);
    });
  }

  /** The browser has died with all windows: the same designs open again, as they were last saved. */
  private reopenAll(): void {
    const lost = this.all();
    for (const window of lost) {
      window.closed = true;
      window.endCommands();
      this.onLost(window);
    }
    const requested = new Set(this.requested);
    this.homeWindow = null;
    this.designWindows.clear();
    this.requested.clear();
    const isFirst = Date.now() - this.lastReopening > 60_000;
    this.lastReopening = Date.now();
    if (!isFirst) {
      console.error('WindowManager: the browser died again');
      this.endStatus = 1;
      this.tryQuit();
      return;
    }
    for (const window of lost) {
      const { name, file, windowUrl, firstTitle, place, hidden, restore } = window;
      this.newWindow({
        name,
        file: file ?? undefined,
        windowUrl,
        title: firstTitle,
        place,
        activeBehavior: hidden ? 'HIDE' : 'SHOW',
        isForRequest: requested.has(window),
        onNew: restore ?? undefined,
        onShow: tellLostWork(window),
      });
    }
  }

  private forget(window: AppWindow): void {
    window.closed = true;
    window.endCommands();
    this.onLost(window);
    this.designWindows.delete(window);
    this.requested.delete(window);
    if (window === this.homeWindow) this.homeWindow = null;
    console.info(`appWindow closed ${window.name}`);
    if (this.quitting) this.beforeQuit();
    else void this.endWithoutWindows();
  }
}

type Payload<N extends NoticeToWindowName> = NoticesToWindow[N] extends void ? [] : [NoticesToWindow[N]];

const behaviors: readonly string[] = ['SHOW', 'HIDE', 'MINIMIZE', 'NONE'] satisfies ActiveBehavior[];

const readBehavior = (text = 'SHOW'): ActiveBehavior => {
  const behavior = text.toUpperCase();
  if (behaviors.includes(behavior)) return behavior as ActiveBehavior;
  console.warn(`WindowManager: unknown window behaviour ${text}`);
  return 'NONE';
};
