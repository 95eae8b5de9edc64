import type { Protocol } from 'devtools-protocol/types/protocol';
import { wait } from '../../lib/promises';
import { type Bounds, SIGN_OF_LIFE_MS } from '../types';
import type { Connection } from './connection';
import { isInPlace, placeInSight, type Size, sizeAtLeast } from './windowPlace';

/** Names a window and its page. */
export type WindowId = string;

export interface WindowOptions {
  readonly bounds?: Bounds;
  /** Of a window that stands where new ones do. */
  readonly size?: Size;
  readonly minSize?: Size;
  /** What the window is called from its first moment on. */
  readonly title?: string;
  /** False keeps the window out of sight until `show`. */
  readonly show?: boolean;
}

const MUCH_BYTES = 30_000_000;

/** How long a busy desktop may take to minimise a window. Some never do. */
const MINIMIZE_MS = 2000;
const LOOK_MS = 20;

export const placeWindow = async (
  connection: Connection,
  targetId: WindowId,
  bounds: Protocol.Browser.Bounds,
): Promise<void> => {
  const { windowId } = await connection.send('Browser.getWindowForTarget', { targetId });
  await connection.send('Browser.setWindowBounds', { windowId, bounds });
};

/** One window: the page in it, and its place on the screen. */
export class Page {
  /** The user cannot see it, though its page keeps running. */
  hidden = false;
  title = 'This window';
  /** Where the window stands, as far as it is known without asking. */
  place: Bounds | undefined;
  /** The part of its display that windows may take. */
  workArea: Bounds | undefined;
  /** It has given no sign of life for long. */
  isHanging = false;
  diedAt = Number.NEGATIVE_INFINITY;
  /** The page is about to load again on our own demand. */
  reloading = false;
  /** The DevTools session, which the browser's events name. */
  session: string | undefined;
  #attached: Promise<string>;
  #silence: NodeJS.Timeout | undefined;
  #listening = new Signal();
  #hiding: Promise<void> | undefined;
  /** What it held after it was tidied last. */
  #keptBytes = 0;

  constructor(
    readonly id: WindowId,
    readonly options: WindowOptions,
    private readonly connection: Connection,
    private readonly headless: boolean,
  ) {
    this.place = options.bounds;
    this.#attached = this.#attach();
    this.#attached.catch(() => {});
  }

  /** Resolves when the window has its place and the page can be reached. */
  async opened(): Promise<void> {
    await this.#attached;
  }

  async #attach(): Promise<string> {
    // First of all, before the window is seen.
    if (this.options.show === false) {
      this.hidden = true;
      const minimized = this.#place({ windowState: 'minimized' });
      this.#followOutOfSight(minimized);
      await minimized;
    } else await this.#takePlace();
    return this.#takeHold();
  }

  /** A window that began out of sight takes its place when it is shown: a minimised one can't be moved. */
  async #takePlace(): Promise<void> {
    const { bounds } = this.options;
    if (bounds && this.place === bounds && !isInPlace(await this.getBounds(), bounds))
      await this.#place({ left: bounds.x, top: bounds.y, ...size(bounds) });
  }

  /** The page runs. */
  lives(): void {
    this.gone();
    this.#await(SIGNS_MISSED);
    if (!this.isHanging) return;
    this.isHanging = false;
    this.#attached = this.#takeHold();
    this.#attached.catch(() => {});
  }

  /** Nobody waits for it any more. */
  gone(): void {
    clearTimeout(this.#silence);
  }

  /** In steps: a computer that slept runs only one of them late. */
  #await(signs: number): void {
    const next = () => (signs > 1 ? this.#await(signs - 1) : this.#letGo());
    this.#silence = setTimeout(next, SIGN_OF_LIFE_MS).unref();
  }

  /** The browser closes a page that hangs only when nobody holds it: the window's own button works again. */
  #letGo(): void {
    console.warn(`Page: window ${this.id} does not respond`);
    this.isHanging = true;
    this.connection.send('Target.detachFromTarget', { sessionId: this.session }).catch(() => {});
  }

  async #takeHold(): Promise<string> {
    const { sessionId } = await this.connection.send('Target.attachToTarget', {
      targetId: this.id,
      flatten: true,
    });
    this.session = sessionId;
    await Promise.all([
      this.connection.send('Page.enable', {}, sessionId),
      this.connection.send('Runtime.enable', undefined, sessionId),
      this.connection.send('Log.enable', undefined, sessionId),
      // Without a display every window counts as the one that the user works in.
      this.connection.send(
        'Emulation.setFocusEmulationEnabled',
        { enabled: this.headless || this.hidden },
        sessionId,
      ),
    ]);
    return sessionId;
  }

  /** Nothing listens until it has loaded again, and it can give no signs of life. */
  died(): void {
    this.diedAt = performance.now();
    this.gone();
    this.loads();
  }

  /** A new document begins to load: nothing listens until it says so. */
  loads(): void {
    if (this.#listening.given) this.#listening = new Signal();
  }

  /** The page listens. The browser asks before it closes a page only when the user has done something there. */
  async listens(): Promise<void> {
    this.lives();
    await this.evaluate('undefined', true);
    this.reloading = false;
    this.#listening.give();
  }

  async evaluate(expression: string, userGesture = false): Promise<unknown> {
    const { result, exceptionDetails } = await this.connection.send(
      'Runtime.evaluate',
      { expression, userGesture, awaitPromise: true, returnByValue: true },
      await this.#attached,
    );
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }

  /** The real path of a File that the expression gives; empty when it never lay on a disk. */
  async filePath(expression: string): Promise<string> {
    const session = await this.#attached;
    const { result } = await this.connection.send('Runtime.evaluate', { expression }, session);
    if (!result.objectId) return '';
    const { path } = await this.connection.send('DOM.getFileInfo', { objectId: result.objectId }, session);
    return path;
  }

  /** Delivers a message as soon as the page listens; in the order sent. */
  async send(message: string, payload: unknown): Promise<void> {
    const detail = JSON.stringify(JSON.stringify({ message, payload }));
    await this.#listening.promise;
    await this.evaluate(`void dispatchEvent(new CustomEvent('shell', { detail: ${detail} }))`);
  }

  /** Runs a command in the page's session. */
  async command(method: Parameters<Connection['send']>[0], params?: object): Promise<unknown> {
    return this.connection.send(method, params as never, await this.#attached);
  }

  /** Has the page give back what it no longer needs, once that is much: browsers wait until it is several times as much. */
  async tidy(): Promise<void> {
    if ((await this.#usedBytes()) < this.#keptBytes + Math.max(MUCH_BYTES, this.#keptBytes)) return;
    await this.command('HeapProfiler.collectGarbage');
    this.#keptBytes = await this.#usedBytes();
  }

  async #usedBytes(): Promise<number> {
    const used = await this.connection.send('Runtime.getHeapUsage', undefined, await this.#attached);
    return used.usedSize + used.embedderHeapUsedSize + used.backingStorageSize;
  }

  /** Has the browser edit the text field that has the focus, as its own keys do. */
  async edit(command: string): Promise<void> {
    await this.command('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] });
  }

  async show(): Promise<void> {
    this.hidden = false;
    if (await this.#isMinimized()) {
      await this.#place({ windowState: 'normal' });
      await this.#takePlace();
    }
    await this.connection.send('Target.activateTarget', { targetId: this.id });
    if (!this.headless) await this.command('Emulation.setFocusEmulationEnabled', { enabled: false });
  }

  hide(): Promise<void> {
    this.hidden = true;
    const minimized = this.minimize();
    this.#followOutOfSight(minimized);
    return minimized;
  }

  /** The browser answers before the desktop has minimised the window. */
  #followOutOfSight(minimized: Promise<void>): void {
    const seeGone = async () => {
      await minimized;
      const end = performance.now() + MINIMIZE_MS;
      while (this.hidden && !(await this.#isMinimized()) && performance.now() < end) await wait(LOOK_MS);
    };
    this.#hiding = seeGone().catch(() => {});
  }

  /** Focus emulation keeps the page drawing, so that it can still print labels. */
  async minimize(): Promise<void> {
    // A minimised window would show for a moment before it is minimised again.
    if (!(await this.#isMinimized())) {
      await this.#restore();
      await this.#place({ windowState: 'minimized' });
    }
    await this.command('Emulation.setFocusEmulationEnabled', { enabled: true });
  }

  async state(): Promise<'shown' | 'hidden' | 'minimized'> {
    await this.#attached;
    await this.#hiding;
    if (await this.#isMinimized()) return this.hidden ? 'hidden' : 'minimized';
    // A hidden window stands in the taskbar, from where the user can bring it back. Nothing tells of it.
    this.hidden = false;
    return 'shown';
  }

  async getBounds(): Promise<Bounds> {
    const { left = 0, top = 0, width = 0, height = 0 } = (await this.#window()).bounds;
    return { x: left, y: top, width, height };
  }

  /** A stored place can lie on a display that is no longer there. */
  async keepInSight(): Promise<void> {
    if (!this.place || !this.workArea || this.hidden) return;
    const place = placeInSight(this.place, this.workArea);
    if (place !== this.place) await this.setBounds(place);
  }

  /** The user has moved the window, or drawn it to another size: it never stays below its least one while it is seen. */
  async moved(): Promise<Bounds> {
    const bounds = await this.getBounds();
    const allowed = { ...bounds, ...sizeAtLeast(bounds, this.options.minSize, this.workArea) };
    if (await this.#isMinimized()) return allowed;
    this.place = allowed;
    // Not by setBounds: a window that was hidden meanwhile would come up. The browser refuses its new size.
    if (allowed.width !== bounds.width || allowed.height !== bounds.height)
      await this.#place(size(allowed)).catch((error: Error) => console.warn(`Page: ${error.message}`));
    return allowed;
  }

  async setBounds(bounds: Bounds): Promise<void> {
    this.place = bounds;
    await this.#restore();
    await this.#place({ left: bounds.x, top: bounds.y, ...size(bounds) });
  }

  /** Without a wish, the other of the two. */
  async setFullScreen(wanted?: boolean): Promise<void> {
    const isFull = (await this.#window()).bounds.windowState === 'fullscreen';
    const full = wanted ?? !isFull;
    if (full === isFull) return;
    await this.#restore();
    if (full) await this.#place({ windowState: 'fullscreen' });
  }

  /** Sizes and states other than "normal" can only be set from the normal state. */
  async #restore(): Promise<void> {
    if ((await this.#window()).bounds.windowState !== 'normal') await this.#place({ windowState: 'normal' });
  }

  async #isMinimized(): Promise<boolean> {
    return (await this.#window()).bounds.windowState === 'minimized';
  }

  #window() {
    return this.connection.send('Browser.getWindowForTarget', { targetId: this.id });
  }

  #place(bounds: Protocol.Browser.Bounds): Promise<void> {
    return placeWindow(this.connection, this.id, bounds);
  }
}

/** How many signs of life a page may miss while it works. After that its window can be closed without being asked. */
const SIGNS_MISSED = 5;

const size = ({ width, height }: Bounds) => ({ width, height });

/** Something that many wait for and that happens once. */
class Signal {
  given = false;
  give!: () => void;
  readonly promise = new Promise<void>((resolve) => {
    this.give = () => {
      this.given = true;
      resolve();
    };
  });
}
