import { rm } from 'node:fs/promises';
import { type Operation, promiseWithTimeout, unlessAborted, wait } from '../../lib/promises';
import { SerialQueue } from '../../lib/serialQueue';
import { type Browser, startBrowser } from './browser';
import { forgetTemporary, temporaryPath } from './temporaryFiles';

/** The page and its files live here. The name never resolves: this program answers, and nobody else is asked. */
const ORIGIN = 'https://pages.tavrel.invalid';

/** What a page may show: itself, and the fonts and pictures that it holds or is given. It runs no scripts. */
const policy = "default-src 'none'; img-src 'self' data:; font-src 'self'; style-src 'unsafe-inline'";

/** Drawings from outside may be made to take for ever. */
const LONGEST_MS = 60_000;
/**
 * The second browser takes a hundred megabytes, and longer to start than a document to draw: it comes once so many documents
 * in a row had to wait.
 */
const ENOUGH_LATE = 2;
/** The browser stays for the next document so long. */
const IDLE_MS = 20_000;
/** One that hangs is killed after so long. */
const CLOSING_MS = 1000;

const READY = `(async () => {
  if (document.readyState !== 'complete') await new Promise((loaded) => addEventListener('load', loaded));
  await Promise.all([...document.fonts].map((font) => font.load().catch(() => {})));
})()`;

/** Gives the bytes of a file that the page names. */
export type PageFiles = (path: string) => Promise<Uint8Array | null>;

export interface PageLimits {
  /** Aborted when nobody wants the pages any more. */
  readonly signal?: AbortSignal;
  readonly longestMs?: number;
}

interface Session {
  readonly browser: Browser;
  readonly profile: string;
  readonly id: string;
}

interface Waiting {
  print(browser: PageBrowser): Promise<Uint8Array>;
  settle(printed: Promise<Uint8Array>): void;
}

/**
 * Turns pages into PDF, in browsers of its own without windows: what hangs or kills one harms no other. The second one
 * draws what comes while the first is busy.
 */
export class PagePrinter {
  private readonly first = new PageBrowser();
  private readonly second = new PageBrowser();
  private readonly busy = new Set<PageBrowser>();
  private readonly waiting: Waiting[] = [];
  /** How many documents in a row came while the first browser was busy. */
  private late = 0;

  /** The pages as the page's own style sheet sizes them. */
  print(
    html: string,
    files: PageFiles,
    { signal = new AbortController().signal, longestMs = LONGEST_MS }: PageLimits = {},
  ): Promise<Uint8Array> {
    const printed = new Promise<Uint8Array>((settle) => {
      this.waiting.push({ print: (browser) => browser.print(html, files, { signal, longestMs }), settle });
    });
    this.late = this.busy.has(this.first) ? this.late + 1 : 0;
    if (this.late === 0) void this.drawWith(this.first);
    else if (!this.busy.has(this.second) && (this.second.isOpen || this.late >= ENOUGH_LATE))
      void this.openSecond();
    // Other documents may be before this one.
    return unlessAborted(signal, printed);
  }

  async end(): Promise<void> {
    await Promise.all([this.first.end(), this.second.end()]);
  }

  private async drawWith(browser: PageBrowser): Promise<void> {
    const next = this.waiting.shift();
    if (!next) return;
    this.busy.add(browser);
    const printed = next.print(browser);
    await printed.catch(() => {});
    this.busy.delete(browser);
    next.settle(printed);
    void this.drawWith(browser);
  }

  /** Meanwhile the first one may be free again and draw what waits. Where only one can run, it draws everything. */
  private async openSecond(): Promise<void> {
    this.busy.add(this.second);
    const isOpen = await this.second.open();
    this.busy.delete(this.second);
    if (isOpen) void this.drawWith(this.second);
  }
}

class PageBrowser {
  private readonly queue = new SerialQueue();
  private session: Promise<Session> | null = null;
  private answers: PageFiles = async () => null;
  private idle: NodeJS.Timeout | undefined;

  get isOpen(): boolean {
    return this.session !== null;
  }

  /** Answers whether it runs. */
  open(): Promise<boolean> {
    return this.use(() => this.running()).then(
      () => true,
      (error: Error) => {
        console.warn(`PageBrowser: ${error.message}`);
        return false;
      },
    );
  }

  async print(
    html: string,
    files: PageFiles,
    { signal, longestMs }: Required<PageLimits>,
  ): Promise<Uint8Array> {
    signal.throwIfAborted();
    return this.use(() => {
      this.answers = async (path) => (path === '/' ? Buffer.from(html) : files(path));
      return unlessAborted(
        signal,
        promiseWithTimeout(longestMs, () => this.printPage(), 'This takes too long to draw as vectors.'),
      );
    });
  }

  private use<T>(operation: Operation<T>): Promise<T> {
    return this.queue.add(async () => {
      clearTimeout(this.idle);
      try {
        return await operation();
      } catch (error) {
        // It may draw for ever.
        await this.end(0);
        throw error;
      } finally {
        this.idle = setTimeout(() => this.queue.add(() => this.end()), IDLE_MS).unref();
      }
    });
  }

  /** The browser has so long to end by itself. */
  async end(patienceMs = CLOSING_MS): Promise<void> {
    const session = await this.session?.catch(() => null);
    this.session = null;
    if (!session) return;
    const { process: running, connection } = session.browser;
    const ended = new Promise<void>((resolve) => running.once('exit', () => resolve()));
    if (running.exitCode === null && running.signalCode === null) {
      if (patienceMs > 0) {
        connection.send('Browser.close').catch(() => {});
        await Promise.race([ended, wait(patienceMs)]);
      }
      running.kill('SIGKILL');
    }
    await rm(session.profile, { recursive: true, force: true, maxRetries: 5 }).catch(() => {});
    forgetTemporary(session.profile);
  }

  private running(): Promise<Session> {
    this.session ??= this.start();
    return this.session;
  }

  private async printPage(): Promise<Uint8Array> {
    const { browser, id } = await this.running();
    const { connection } = browser;
    await connection.send('Page.navigate', { url: `${ORIGIN}/` }, id);
    await connection.send('Runtime.evaluate', { expression: READY, awaitPromise: true }, id);
    const options = { printBackground: true, preferCSSPageSize: true, generateTaggedPDF: false };
    const { data } = await connection.send('Page.printToPDF', options, id);
    // While nobody waits for it: it would keep the pages of the last twenty documents.
    connection.send('HeapProfiler.collectGarbage', undefined, id).catch(() => {});
    return Buffer.from(data, 'base64');
  }

  private async start(): Promise<Session> {
    const profile = temporaryPath('');
    const browser = await startBrowser(profile, { headless: true, use: 'documents' });
    const { connection } = browser;
    const kill = () => browser.process.kill('SIGKILL');
    process.once('exit', kill);
    const own = this.session;
    browser.process.once('exit', () => {
      process.off('exit', kill);
      // The next one may run already.
      if (this.session === own) this.session = null;
    });
    connection.on('Fetch.requestPaused', ({ requestId, request }) => {
      this.answer(browser, requestId, request.url).catch(() => {});
    });
    await connection.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] });
    const { targetId } = await connection.send('Target.createTarget', { url: 'about:blank' });
    const { sessionId } = await connection.send('Target.attachToTarget', { targetId, flatten: true });
    return { browser, profile, id: sessionId };
  }

  private async answer({ connection }: Browser, requestId: string, address: string): Promise<void> {
    const url = new URL(address);
    const content = url.origin === ORIGIN ? await this.answers(url.pathname).catch(() => null) : null;
    if (!content) {
      await connection.send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
      return;
    }
    const type =
      url.pathname === '/'
        ? 'text/html; charset=utf-8'
        : url.pathname.endsWith('.svg')
          ? 'image/svg+xml'
          : 'application/octet-stream';
    await connection.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: 200,
      responseHeaders: [
        { name: 'Content-Type', value: type },
        { name: 'Content-Security-Policy', value: policy },
      ],
      body: Buffer.from(content).toString('base64'),
    });
  }
}
