import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { eulaUpdatedTs } from '../src/home/agreement/agreementDate';
import { wait } from '../src/lib/promises';
import { isEqual } from '../src/lib/values';
import { type Found, findInPage } from './find';

const root = resolve(import.meta.dirname, '..');
const out = resolve(root, process.env.TAVREL_OUT ?? 'dist');

/** How long a test waits for what it wants to see. */
const PATIENCE_MS = 30_000;

export interface StartOptions {
  /** Another program than the built application. */
  readonly program?: string;
  /** Command line of the program: designs, links. */
  readonly args?: readonly string[];
  /** Data folder of an earlier start; without one the program finds nothing of its own. */
  readonly data?: string;
  readonly env?: NodeJS.ProcessEnv;
  /** Keeps a picture of each step in this folder of test-results. */
  readonly pictures?: string;
  /** Keeps a picture only of what is missing: of hundreds of steps, each takes as long as the step. */
  readonly hasManySteps?: boolean;
  /** False leaves the agreement to be accepted, as for a new user. */
  readonly hasAgreed?: boolean;
  /** False shows the windows on the display. */
  readonly headless?: boolean;
}

export interface Message {
  readonly name: string;
  readonly payload: unknown;
}

/** The running program, worked from outside. */
export class Tavrel {
  readonly data: string;
  readonly process: ChildProcess;
  /** The browser's process number. */
  browser = 0;
  /** Resolves when the browser runs; rejects when the program ends before. */
  readonly started: Promise<void>;
  readonly ended: Promise<number | null>;
  /** What the pages sent to the main process. */
  readonly messages: Message[] = [];
  /** What the program printed. */
  output = '';
  private readonly pictures: string;
  private readonly hasManySteps: boolean;
  private readonly ownsData: boolean;
  private readonly waiting = new Map<number, { session?: string; settle(answer: Answer): void }>();
  private readonly windows = new Map<string, TestWindow>();
  private lastId = 1e9;
  private steps = 0;

  constructor({
    program = join(out, 'main/main.js'),
    args = [],
    data,
    env,
    hasAgreed = true,
    headless = true,
    pictures = '',
    hasManySteps = false,
  }: StartOptions) {
    this.hasManySteps = hasManySteps;
    this.ownsData = !data;
    this.data = data ?? mkdtempSync(join(tmpdir(), 'tavrel-test-'));
    this.pictures = pictures && join(root, 'test-results', pictures.replace(/[^\w ,-]+/g, ' ').slice(0, 100));
    if (this.pictures && this.ownsData) rmSync(this.pictures, { recursive: true, force: true });
    if (this.pictures) mkdirSync(this.pictures, { recursive: true });
    const home = join(this.data, 'home');
    mkdirSync(join(home, 'Documents'), { recursive: true });
    prepareSettings(join(this.data, 'Settings'), hasAgreed);
    const tap = join(import.meta.dirname, 'tap.mjs');
    this.process = spawn(
      process.execPath,
      ['--import', tap, '--enable-source-maps', program, ...(headless ? ['--headless'] : []), ...args],
      {
        env: { UV_THREADPOOL_SIZE: '64', ...process.env, HOME: home, TAVREL_DATA: this.data, ...env },
        stdio: ['ignore', 'pipe', 'pipe', 'ipc'],
        cwd: this.data,
      },
    );
    for (const stream of [this.process.stdout, this.process.stderr])
      stream?.on('data', (text) => {
        this.output += text;
      });
    this.ended = new Promise((done) => this.process.once('exit', done));
    this.started = new Promise((begun, failed) => {
      this.process.on('message', (message: string | { browser: number }) => {
        if (typeof message === 'string') return this.receive(JSON.parse(message));
        this.forget();
        this.windows.clear();
        this.browser = message.browser;
        begun();
      });
      this.ended.then((code) => failed(new Error(`Tavrel ended with code ${code}:\n${this.output}`)));
    });
    this.started.catch(() => {});
  }

  /** The Home window, as soon as it is there. */
  home(): Promise<TestWindow> {
    return this.window('the Home window', ({ url }) => url.endsWith('#/home'));
  }

  /** The newest design window, or the one with that text in its title, at a tab of its sidebar; with null as it is. */
  async design(title = '', tab: string | null = 'Print'): Promise<TestWindow> {
    const window = await this.window(
      `a design window ${title}`,
      (info) => !info.url.includes('#/home') && info.title.includes(title),
    );
    if (title) await until(async () => this.hasLoaded(title), `The design does not load: ${title}`);
    if (tab) await window.showTab(tab);
    return window;
  }

  /** A window has its title from the beginning; it says so itself when it has its design. */
  private hasLoaded(title: string): boolean {
    const name = title.replaceAll('•', '');
    return this.messages.some(
      (message) =>
        message.name === 'windowMeta' && (message.payload as { title?: string }).title?.includes(name),
    );
  }

  async openWindows(): Promise<TargetInfo[]> {
    const { targetInfos } = await this.send<{ targetInfos: TargetInfo[] }>('Target.getTargets');
    return targetInfos.filter(
      ({ type, url }) => type === 'page' && url.startsWith('https://app.tavrel.invalid/'),
    );
  }

  async window(what: string, isWanted: (info: TargetInfo) => boolean): Promise<TestWindow> {
    const info = await until(
      async () => (await this.openWindows()).find(isWanted),
      `No window: ${what}`,
      () => this.output,
    );
    const known = this.windows.get(info.targetId);
    if (known) return known;
    const { sessionId } = await this.send<{ sessionId: string }>('Target.attachToTarget', {
      targetId: info.targetId,
      flatten: true,
    });
    const window = new TestWindow(this, info.targetId, sessionId);
    this.windows.set(info.targetId, window);
    return window;
  }

  /** Gives the browser a command, in a window's session or for all of it. */
  send<T = unknown>(method: string, params: object = {}, sessionId?: string): Promise<T> {
    const id = ++this.lastId;
    return new Promise((done, failed) => {
      const settle = ({ result, error }: Answer) =>
        error ? failed(new Error(error.message)) : done(result as T);
      this.waiting.set(id, { session: sessionId, settle });
      this.process.send(JSON.stringify({ id, method, params, sessionId }));
    });
  }

  /** What a log file holds by now: "main.log" or "renderer.log". */
  log(name: 'main.log' | 'renderer.log'): string {
    return readFileSync(join(this.data, 'logs', name), 'utf8');
  }

  /** Keeps a picture of a window after a step. */
  async keepPicture(window: TestWindow, step: string, isFailure = false): Promise<void> {
    if (!this.pictures) return;
    if (this.hasManySteps && !isFailure) return window.standsStill();
    const number = String(++this.steps).padStart(2, '0');
    const shot = await window
      .send<{ data: string }>('Page.captureScreenshot', { optimizeForSpeed: true })
      .catch(() => null);
    // The step may have closed the window.
    if (!shot) return;
    const name = `${number} ${step.replace(/[^\w ,.+#-]+/g, ' ').slice(0, 60)}.png`;
    writeFileSync(join(this.pictures, name), Buffer.from(shot.data, 'base64'));
  }

  /** Leaves nothing of the program. */
  async stop(): Promise<void> {
    await this.end();
    await this.removeData();
  }

  /** Ends the program, and by force when it does not end. */
  async end(): Promise<void> {
    const isRunning = this.process.exitCode === null && this.process.signalCode === null;
    if (isRunning) this.process.kill('SIGTERM');
    const ended = await Promise.race([this.ended.then(() => true), wait(5000)]);
    if (!ended) this.process.kill('SIGKILL');
    await this.ended;
  }

  /** The browser's helpers write a moment longer than the browser runs. */
  async removeData(): Promise<void> {
    if (this.ownsData) await rm(this.data, { recursive: true, force: true, maxRetries: 10, retryDelay: 100 });
  }

  private receive(message: Answer & BrowserEvent): void {
    if (message.id !== undefined) {
      this.waiting.get(message.id)?.settle(message);
      this.waiting.delete(message.id);
      return;
    }
    if (message.method === 'Target.detachedFromTarget') this.forget(message.params?.sessionId);
    const request = message.method === 'Fetch.requestPaused' ? message.params?.request : undefined;
    const name = request && /\/rpc\/(\w+)/.exec(request.url)?.[1];
    if (!name) return;
    const body = (request.postDataEntries ?? [])
      .map(({ bytes }) => Buffer.from(bytes, 'base64').toString())
      .join('');
    this.messages.push({ name, payload: JSON.parse(body || 'null') });
  }

  /** What was asked of a window that closed, or of a browser that ended, has no answer. */
  private forget(session?: string): void {
    for (const [id, { session: asked, settle }] of this.waiting) {
      if (session && asked !== session) continue;
      this.waiting.delete(id);
      settle({ error: { message: 'The window has closed' } });
    }
  }
}

/** Whether programs look for printers of the network: those of one test file would turn up in all others. */
export const network = { isSearched: false };

/** What a test starts with beside its own settings. Those that can't be read or written are its own matter. */
const prepareSettings = (path: string, hasAgreed: boolean): void => {
  try {
    const stored = existsSync(path) ? JSON.parse(readFileSync(path, 'utf8')) : {};
    const agreement = hasAgreed ? { eulaAcceptedTs: eulaUpdatedTs } : {};
    const settings = { PRINTER_SOURCE_NETWORK_IPP: network.isSearched, ...agreement, ...stored };
    if (!isEqual(settings, stored)) writeFileSync(path, JSON.stringify(settings));
  } catch {}
};

interface Answer {
  readonly result?: unknown;
  readonly error?: { readonly message: string };
}

interface BrowserEvent {
  readonly id?: number;
  readonly method?: string;
  readonly params?: {
    readonly sessionId?: string;
    readonly request?: { url: string; postDataEntries?: { bytes: string }[] };
  };
}

interface TargetInfo {
  readonly targetId: string;
  readonly type: string;
  readonly title: string;
  readonly url: string;
}

/** One window, worked in by pointer and keys. What is named by its text is waited for. */
export class TestWindow {
  constructor(
    private readonly app: Tavrel,
    readonly id: string,
    private readonly session: string,
  ) {}

  /** Clicks on what has this text or name, or on a selector. */
  async click(
    what: string,
    { count = 1, button = 'left' }: { count?: number; button?: string } = {},
  ): Promise<void> {
    const { x, y } = await this.findAtRest(what);
    await this.waitUntilEnabled(x, y);
    await this.clickAt(x, y, { count, button });
    await this.app.keepPicture(this, `click ${what}`);
  }

  /** Nobody clicks on a button that is grey for a moment. One that stays so is clicked all the same. */
  private async waitUntilEnabled(x: number, y: number): Promise<void> {
    const isDisabled = (x: number, y: number) =>
      Boolean(document.elementFromPoint(x, y)?.closest('button:disabled'));
    for (let look = 0; look < 40 && (await this.evaluate(isDisabled, x, y)); look++) await wait(50);
  }

  async clickAt(x: number, y: number, { count = 1, button = 'left' } = {}): Promise<void> {
    await this.mouse('mouseMoved', x, y);
    for (let clickCount = 1; clickCount <= count; clickCount++) {
      await this.mouse('mousePressed', x, y, { button, clickCount });
      await this.mouse('mouseReleased', x, y, { button, clickCount });
    }
  }

  /** Drags from one point to another, in steps as a hand does; the other one may hold keys such as "Ctrl+Shift". */
  async drag(from: { x: number; y: number }, to: { x: number; y: number }, held = ''): Promise<void> {
    const flags = { modifiers: heldFlags(held.split('+')) };
    await this.mouse('mouseMoved', from.x, from.y, flags);
    await this.mouse('mousePressed', from.x, from.y, { button: 'left', clickCount: 1, ...flags });
    for (let step = 1; step <= 5; step++) {
      const part = step / 5;
      await this.mouse('mouseMoved', from.x + (to.x - from.x) * part, from.y + (to.y - from.y) * part, {
        button: 'left',
        ...flags,
      });
    }
    // A hand sees where it is before it lets go.
    await this.evaluate(() => new Promise((seen) => requestAnimationFrame(() => setTimeout(seen, 50))));
    await this.mouse('mouseReleased', to.x, to.y, { button: 'left', clickCount: 1, ...flags });
    await this.app.keepPicture(this, 'drag');
  }

  /** Brings a tab of the design's sidebar forward. A sidebar without tabs stays as it is. */
  async showTab(title: string): Promise<void> {
    await until(
      () =>
        this.evaluate((wanted) => {
          // The design brings the tab on which it was left.
          if (performance.getEntriesByName('design ready').length === 0) return false;
          const tabs = [...document.querySelectorAll<HTMLElement>('#design > [role=tablist] > [role=tab]')];
          const tab = tabs.find(({ textContent }) => textContent === wanted);
          if (tab?.ariaSelected !== 'true') tab?.click();
          return tab?.ariaSelected === 'true' || (document.querySelector('#design') && tabs.length === 0);
        }, title),
      `No tab ${title}`,
    );
  }

  /** Puts a text into the field with this caption, in place of what it holds. */
  async fill(caption: string, text: string): Promise<void> {
    const { x, y } = await this.findAtRest(caption, true);
    await this.clickAt(x, y, { count: 3 });
    await this.key('Ctrl+A');
    await this.send('Input.insertText', { text });
    await this.app.keepPicture(this, `fill ${caption}`);
  }

  /** Types where the cursor is. */
  async type(text: string): Promise<void> {
    await this.send('Input.insertText', { text });
    await this.app.keepPicture(this, `type ${text}`);
  }

  /** Presses keys such as "Enter", "Ctrl+Shift+S". */
  async press(keys: string): Promise<void> {
    await this.key(keys);
    await this.app.keepPicture(this, `press ${keys}`);
  }

  /** Waits until this text, name or selector can be seen. */
  async see(what: string): Promise<Found> {
    const found = await this.find(what);
    await this.app.keepPicture(this, `see ${what}`);
    return found;
  }

  /** Waits as long as a person does who sees something open or move. */
  standsStill(): Promise<void> {
    return this.evaluate(async () => {
      const isMoving = ({ playState, effect }: Animation) =>
        playState === 'running' && effect?.getComputedTiming().endTime !== Number.POSITIVE_INFINITY;
      for (let still = 0; still < 3; still++) {
        await new Promise(requestAnimationFrame);
        if (document.getAnimations().some(isMoving)) still = 0;
      }
    });
  }

  /** Whether it can be seen now; nothing can in a window that has closed. */
  async shows(what: string): Promise<boolean> {
    return Boolean(await this.lookFor(what).catch(() => null));
  }

  /** Waits until it can no longer be seen. */
  async seeNot(what: string): Promise<void> {
    try {
      await until(async () => !(await this.lookFor(what)), `Still to be seen: ${what}`);
    } finally {
      await this.app.keepPicture(this, `see not ${what}`);
    }
  }

  /** Drops files of the disk on a place, as the system's file manager does. */
  async drop(what: string, files: readonly string[]): Promise<void> {
    const { x, y } = await this.find(what);
    const data = { items: [], files, dragOperationsMask: 1 };
    for (const type of ['dragEnter', 'dragOver', 'drop'])
      await this.send('Input.dispatchDragEvent', { type, x, y, data });
    await this.app.keepPicture(this, `drop on ${what}`);
  }

  /** Runs a function in the page. It sees nothing of the test but its arguments. */
  async evaluate<T, A extends unknown[]>(run: (...values: A) => T | Promise<T>, ...values: A): Promise<T> {
    const { result, exceptionDetails } = await this.send<{
      result: { value: T };
      exceptionDetails?: { text: string; exception?: { description?: string } };
    }>('Runtime.evaluate', {
      // Some loaders name functions by it.
      expression: `((__name) => (${run})(...${JSON.stringify(values)}))((named) => named)`,
      awaitPromise: true,
      returnByValue: true,
      userGesture: true,
    });
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  /** Clicks the close button of the window's frame. */
  async clickClose(): Promise<void> {
    await this.evaluate(() => {
      setTimeout(() => window.close());
    });
  }

  send<T = unknown>(method: string, params: object = {}): Promise<T> {
    return this.app.send<T>(method, params, this.session);
  }

  private lookFor(what: string, field = false): Promise<Found | null> {
    return this.evaluate(findInPage, what, field);
  }

  private async find(what: string, field = false): Promise<Found> {
    try {
      return await until(() => this.lookFor(what, field), `Not to be seen: ${what}`);
    } catch (error) {
      await this.app.keepPicture(this, `missing ${what}`, true);
      throw error;
    }
  }

  /** Nobody can hit what still moves. */
  private async findAtRest(what: string, field = false): Promise<Found> {
    let found = await this.find(what, field);
    for (let look = 0; look < 40; look++) {
      await this.evaluate(
        () =>
          new Promise((drawn) => {
            requestAnimationFrame(drawn);
            // A window out of sight draws nothing.
            setTimeout(drawn, 100);
          }),
      );
      const { x, y } = found;
      found = (await this.lookFor(what, field)) ?? (await this.find(what, field));
      if (found.x === x && found.y === y) break;
    }
    return found;
  }

  private mouse(type: string, x: number, y: number, more: object = {}): Promise<unknown> {
    return this.input('Input.dispatchMouseEvent', { type, x, y, ...more });
  }

  /** A key or click may close the window before the browser confirms it. */
  private async input(method: string, params: object): Promise<void> {
    await this.send(method, params).catch((error: Error) => {
      if (!/window has closed|session with given id/i.test(error.message)) throw error;
    });
  }

  /** The same without a picture. */
  async key(keys: string): Promise<void> {
    const parts = keys.split('+');
    const name = parts.pop() || '+';
    const flags = heldFlags(parts);
    const isLetter = name.length === 1;
    const keyCode = keyCodes[name] ?? name.toUpperCase().charCodeAt(0);
    const text = name === 'Enter' ? '\r' : isLetter && !(flags & ~8) ? name : undefined;
    const event = {
      key: name === 'Space' ? ' ' : isLetter && !(flags & 8) ? name.toLowerCase() : name,
      code: isLetter && /[a-z]/i.test(name) ? `Key${name.toUpperCase()}` : name,
      windowsVirtualKeyCode: keyCode,
      modifiers: flags,
    };
    const commands = flags === 2 ? editing[name.toUpperCase()] : undefined;
    await this.input('Input.dispatchKeyEvent', {
      ...event,
      type: text ? 'keyDown' : 'rawKeyDown',
      text: name === 'Space' ? ' ' : text,
      ...(commands ? { commands: [commands] } : {}),
    });
    await this.input('Input.dispatchKeyEvent', { ...event, type: 'keyUp' });
  }
}

const modifiers: Readonly<Record<string, number>> = { alt: 1, ctrl: 2, meta: 4, shift: 8 };

const heldFlags = (keys: readonly string[]): number =>
  keys.reduce((sum, key) => sum + (modifiers[key.toLowerCase()] ?? 0), 0);

/** What the browser itself does on these keys with Ctrl, in a text field. */
const editing: Readonly<Record<string, string>> = {
  A: 'selectAll',
  C: 'copy',
  X: 'cut',
  V: 'paste',
  Z: 'undo',
};

const keyCodes: Readonly<Record<string, number>> = {
  Backspace: 8,
  Tab: 9,
  Enter: 13,
  Alt: 18,
  Escape: 27,
  Space: 32,
  End: 35,
  Home: 36,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
  Delete: 46,
  F5: 116,
  F10: 121,
  F11: 122,
};

/** Asks again until there is an answer. */
export const until = async <T>(
  ask: () => Promise<T | null | undefined | false>,
  failure: string,
  details: () => string = () => '',
  patience = PATIENCE_MS,
): Promise<T> => {
  const end = Date.now() + patience;
  for (;;) {
    const answer = await ask();
    if (answer) return answer;
    if (Date.now() > end) throw new Error(`${failure}\n${details()}`);
    await wait(50);
  }
};
