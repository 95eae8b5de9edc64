import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { eulaUpdatedTs } from '../src/home/agreement/agreementDate';
import { wait } from '../src/lib/promises';
import { isEqual } from '../src/lib/values';
import { TestWindow, until } from './testWindow';

export * from './testWindow';

const root = resolve(import.meta.dirname, '..');
const out = resolve(root, process.env.TAVREL_OUT ?? 'dist');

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

const REMOVALS = 50;

/** The browser's helpers write a moment longer than the browser runs: what they put there meanwhile goes, too. */
export const removeFolder = async (folder: string): Promise<void> => {
  for (let left = REMOVALS; ; left--)
    try {
      return await rm(folder, { recursive: true, force: true });
    } catch (error) {
      if (left === 0) throw error;
      await wait(100);
    }
};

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

  async removeData(): Promise<void> {
    if (this.ownsData) await removeFolder(this.data);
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
