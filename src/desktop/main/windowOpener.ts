import { spawn } from 'node:child_process';
import type { Protocol } from 'devtools-protocol/types/protocol';
import { wait } from '../../lib/promises';
import type { Bounds } from '../types';
import { ORIGIN } from './answers';
import { type Browser, commonFlags } from './browser';
import { EMPTY_PAGE } from './firstWindow';
import type { OpenPages } from './openPages';
import { Page, placeWindow, type WindowOptions } from './page';
import { NEW_SIZE, newWindowPlace, placeInSight } from './windowPlace';

/** Room for windows where no display is. */
export const UNSEEN_AREA: Bounds = { x: 0, y: 0, width: 1920, height: 1080 };

/** How long a page may take to open another window. */
const MOST_BUSY_MS = 500;

/** A window that was asked for and has not appeared yet. */
interface Opening {
  readonly options: WindowOptions;
  opened(page: Page): void;
  failed(error: Error): void;
}

interface OpenerOptions {
  readonly dataDir: string;
  readonly headless: boolean;
  /** Starts it when it doesn't run. */
  browser(): Promise<Browser>;
}

/** Opens windows of the browser, each in its place, and closes those that nobody asked for. */
export class WindowOpener {
  readonly #pages: OpenPages;
  readonly #options: OpenerOptions;
  readonly #opening = new Map<string, Opening>();
  /** The window that the browser started with, until it is used. */
  #first: Browser['first'];
  /** Of the display on which the first window opened. */
  #workArea = UNSEEN_AREA;
  #lastNumber = 0;

  constructor(pages: OpenPages, options: OpenerOptions) {
    this.#pages = pages;
    this.#options = options;
  }

  browserStarted({ connection, first }: Browser): void {
    this.#first = first;
    this.#workArea = first?.workArea ?? UNSEEN_AREA;
    const appeared = ({ targetInfo }: { targetInfo: Protocol.Target.TargetInfo }) =>
      this.#appeared(connection, targetInfo);
    connection.on('Target.targetCreated', appeared);
    connection.on('Target.targetInfoChanged', appeared);
  }

  browserEnded(): void {
    this.#first = undefined;
    for (const { failed } of this.#opening.values())
      failed(new Error('The browser ended before the window opened'));
    this.#opening.clear();
  }

  /** Resolves when the window can be reached. */
  async open(path: string, route: string, options: WindowOptions): Promise<Page> {
    const { command, connection } = await this.#options.browser();
    const number = String(++this.#lastNumber);
    const query = new URLSearchParams({ win: number, ...(options.title && { title: options.title }) });
    const url = `${ORIGIN}${path}?${query}${route && `#${route}`}`;
    const stored = options.bounds && this.#storedPlace(options.bounds);
    const bounds = stored ?? this.#first?.place ?? this.#newPlace(options.size);
    const opened = new Promise<Page>((resolve, reject) => {
      this.#opening.set(number, { options: { ...options, bounds }, opened: resolve, failed: reject });
    });
    if (this.#first) {
      // Showing the page in the window that the browser came with is quicker than opening another.
      const { sessionId } = this.#first;
      this.#first = undefined;
      await connection.send('Page.navigate', { url }, sessionId);
      await connection.send('Target.detachFromTarget', { sessionId });
    } else if (this.#options.headless) {
      await connection.send('Target.createTarget', { url, newWindow: true });
    } else if (!(await this.#openFromPage(url, bounds))) {
      // This start hands the address to the running browser and ends.
      spawn(command, [...commonFlags(this.#options.dataDir), `--app=${url}`], { stdio: 'ignore' });
    }
    const page = await opened;
    await page.opened();
    return page;
  }

  /** A window that another one opens stands in its place from the first moment on. Answers whether one could. */
  async #openFromPage(url: string, { x, y, width, height }: Bounds): Promise<boolean> {
    const features = `popup,noopener,left=${x},top=${y},width=${width},height=${height}`;
    const opened = this.#pages.current?.evaluate(`void open('${url}', '_blank', '${features}')`, true).then(
      () => true,
      () => false,
    );
    // One that is busy keeps no other from opening.
    return opened ? Promise.race([opened, wait(MOST_BUSY_MS).then(() => false)]) : false;
  }

  #appeared(
    connection: Browser['connection'],
    { targetId, type, url, openerId }: Protocol.Target.TargetInfo,
  ): void {
    if (this.#pages.has(targetId) || url === EMPTY_PAGE) return;
    const number = (url.startsWith(ORIGIN) && new URL(url).searchParams.get('win')) || '';
    const wanted = this.#opening.get(number);
    if (wanted) {
      this.#opening.delete(number);
      const page = new Page(targetId, wanted.options, connection, this.#options.headless);
      this.#pages.set(targetId, page);
      wanted.opened(page);
      return;
    }
    // A window that this program did not ask for. One of ours can be blank at first, but no page opens it.
    const isBlank = url === '' || url === 'about:blank';
    if (isBlank && this.#opening.size > 0) {
      const isHidden = [...this.#opening.values()].every(({ options }) => options.show === false);
      // By the time that it has its address, it would have taken the keys of whoever works in another program.
      if (isHidden && type === 'page')
        placeWindow(connection, targetId, { windowState: 'minimized' }).catch(() => {});
      return;
    }
    if (type === 'page' && (openerId || !(isBlank || url.startsWith('devtools:'))))
      connection.send('Target.closeTarget', { targetId }).catch(() => {});
  }

  #newPlace(size = NEW_SIZE): Bounds {
    const { current } = this.#pages;
    const places = [...this.#pages.values()].map(({ place }) => place);
    const opening = [...this.#opening.values()].map(({ options }) => options.bounds);
    const taken = [...places, ...opening].filter((place) => place !== undefined);
    return newWindowPlace(size, current?.workArea ?? this.#workArea, taken, current?.place);
  }

  /** Of the displays only the first is known yet: a place on another one is seen to when the page is there. */
  #storedPlace(bounds: Bounds): Bounds {
    const { x, y, width, height } = this.#workArea;
    const isHere = bounds.x >= x && bounds.x < x + width && bounds.y >= y && bounds.y < y + height;
    return isHere ? placeInSight(bounds, this.#workArea) : bounds;
  }
}
