import { wait } from '../src/lib/promises';
import { type Found, findInPage } from './find';

/** How long a test waits for what it wants to see. */
const PATIENCE_MS = 30_000;

/** The program that the window belongs to. */
interface Program {
  send<T>(method: string, params?: object, session?: string): Promise<T>;
  keepPicture(window: TestWindow, step: string, isFailure?: boolean): Promise<void>;
}

/** One window, worked in by pointer and keys. What is named by its text is waited for. */
export class TestWindow {
  constructor(
    private readonly app: Program,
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
