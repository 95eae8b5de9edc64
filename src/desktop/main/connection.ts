/*
 * Carries commands to the browser and brings back answers and events. Each command gets a number
 * under which its promise waits; incoming bytes are cut into messages, and one with that number
 * settles the promise, while one without a number goes to the listeners of its event. When a
 * session detaches or the pipe fails or closes, what still waits for it is rejected.
 */
import type { Readable, Writable } from 'node:stream';
import type { ProtocolMapping } from 'devtools-protocol/types/protocol-mapping';

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;
type EventData<E extends keyof Events> = Events[E] extends [infer Data] ? Data : undefined;

interface Waiting {
  /**
   * Undefined for a command to the whole browser, which therefore outlives the end of any session.
   */
  readonly session: string | undefined;
  resolve(result: unknown): void;
  reject(error: Error): void;
}

/** After a message of 100 MB the browser never listens again, and every window stands still. */
const MOST_BYTES = 98 * 1024 * 1024;

/** Speaks with the browser over its private pipe: JSON messages, each ended by a zero byte. */
export class Connection {
  #lastId = 0;
  #ended = false;
  readonly #waiting = new Map<number, Waiting>();
  readonly #listeners = new Map<string, ((data: unknown, session?: string) => void)[]>();
  readonly #toBrowser: Writable;

  constructor(toBrowser: Writable, fromBrowser: Readable) {
    this.#toBrowser = toBrowser;
    toBrowser.on('error', () => this.#end());
    fromBrowser.on('error', () => this.#end());
    fromBrowser.on('close', () => this.#end());
    this.on('Target.detachedFromTarget', ({ sessionId }) => this.#forget(sessionId));
    // The beginning of a message whose zero byte hasn't come yet. Chunks `{"id"` and `:1}\0{` give
    // the message `{"id":1}` and leave `{` here for the next chunk.
    let parts: Buffer[] = [];
    fromBrowser.on('data', (chunk: Buffer) => {
      let start = 0;
      for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
        parts.push(chunk.subarray(start, end));
        // Joined before decoding, as a chunk may end in the middle of a character of several
        // bytes.
        const text = (parts.length === 1 ? parts[0] : Buffer.concat(parts)).toString();
        parts = [];
        start = end + 1;
        this.#receive(JSON.parse(text));
      }
      if (start < chunk.length) parts.push(chunk.subarray(start));
    });
  }

  /** Carries out one command, in a page's session or for the whole browser. */
  send<M extends keyof Commands>(
    method: M,
    params?: Commands[M]['paramsType'][0],
    session?: string,
  ): Promise<Commands[M]['returnType']> {
    return new Promise((resolve, reject) => {
      if (this.#ended) return reject(new Error('The browser has ended'));
      const id = ++this.#lastId;
      const message = JSON.stringify({ id, method, params, sessionId: session });
      // Measured in bytes, since a text can have far more of them than characters. A refused
      // command is never entered as waiting.
      if (Buffer.byteLength(message) > MOST_BYTES)
        return reject(Object.assign(new Error('The message is too large'), { code: 'EMSGSIZE' }));
      this.#waiting.set(id, { session, resolve, reject });
      this.#toBrowser.write(`${message}\0`);
    });
  }

  on<E extends keyof Events>(event: E, listener: (data: EventData<E>, session?: string) => void): void {
    const known = this.#listeners.get(event) ?? [];
    // A new array instead of a push: a listener added while an event is being delivered first
    // hears the next one.
    this.#listeners.set(event, [...known, listener as (data: unknown, session?: string) => void]);
  }

  #receive(message: {
    id?: number;
    method?: string;
    params?: unknown;
    result?: unknown;
    error?: { message: string };
    sessionId?: string;
  }): void {
    if (message.id === undefined) {
      for (const listener of this.#listeners.get(message.method ?? '') ?? [])
        listener(message.params, message.sessionId);
      return;
    }
    // Nothing is found when the session was forgotten before its answer came; such an answer is
    // dropped.
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if (message.error) waiting?.reject(new Error(message.error.message));
    else waiting?.resolve(message.result);
  }

  /** What was asked in a session that has ended gets no answer. */
  #forget(session: string): void {
    for (const [id, waiting] of this.#waiting) {
      if (waiting.session !== session) continue;
      this.#waiting.delete(id);
      waiting.reject(new Error('The window does not respond'));
    }
  }

  /**
   * May run twice, on an error and then on the close; the second time nothing waits any more.
   */
  #end(): void {
    this.#ended = true;
    for (const { reject } of this.#waiting.values()) reject(new Error('The browser has ended'));
    this.#waiting.clear();
  }
}
