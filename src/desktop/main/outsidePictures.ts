import { type ChildProcess, fork } from 'node:child_process';
import { dirname, join } from 'node:path';
import type { PictureReply, PictureRequest } from './pictureReader';

/** Web pictures have a shorter limit of their own. */
const LONGEST_MS = 20_000;
const LONGEST_LOOKUP_MS = 5000;
/** What did not answer is left alone so long: the next labels of a print don't wait for it again. */
const SILENT_MS = 60_000;
/** The program that reads them stays for the next picture so long. */
const IDLE_MS = 30_000;
/** Each file that doesn't answer keeps one of them. */
const THREADS = '64';

interface Waiting {
  /** The source has answered; the picture may still have to be decoded. */
  isRead: boolean;
  settle(reply: Omit<PictureReply, 'id'>): void;
}

/** Pictures from files and web addresses, read by a program beside this one. */
export class OutsidePictures {
  private reader: Reader | null = null;
  /** Until when nothing is asked of a folder or server that did not answer. */
  private readonly silent = new Map<string, number>();

  /** The picture at the first of the places that holds anything; with a folder, only if it really lies there. */
  async read(places: readonly string[], within?: string): Promise<Uint8Array | 'folder' | null> {
    const found = await this.ask({ places, within }, LONGEST_MS);
    return typeof found === 'boolean' ? null : found;
  }

  /** Whether anything lies there. The window that asks waits for it. */
  async exists(path: string): Promise<boolean> {
    return (await this.ask({ places: [path], isLookup: true }, LONGEST_LOOKUP_MS)) === true;
  }

  private async ask(
    request: Omit<PictureRequest, 'id'>,
    patience: number,
  ): Promise<Uint8Array | 'folder' | boolean | null> {
    const { places } = request;
    const sources = places.map(sourceOf);
    if (sources.some((source) => (this.silent.get(source) ?? 0) > Date.now())) throw noAnswer(places);
    if (!this.reader?.isUsable) this.reader = new Reader();
    const { found = null, failure } = await this.reader.ask(request, patience, () => {
      for (const source of sources) this.silent.set(source, Date.now() + SILENT_MS);
    });
    if (!failure) return found;
    throw Object.assign(new Error(failure.message), { code: failure.code });
  }
}

const sourceOf = (place: string): string => (/^https?:/i.test(place) ? new URL(place).host : dirname(place));

const noAnswer = (places: readonly string[]): Error => new Error(`${places[0]} does not answer.`);

class Reader {
  isUsable = true;
  private readonly waiting = new Map<number, Waiting>();
  private readonly program: ChildProcess;
  private idle: NodeJS.Timeout | undefined;
  private lastId = 0;

  constructor() {
    this.program = fork(join(import.meta.dirname, 'pictureReader.js'), {
      execArgv: [],
      serialization: 'advanced',
      env: { ...process.env, UV_THREADPOOL_SIZE: THREADS },
    });
    this.program.on('message', ({ id, isRead, ...reply }: PictureReply) => {
      const waiting = this.waiting.get(id);
      if (isRead && waiting) waiting.isRead = true;
      else waiting?.settle(reply);
    });
    this.program.on('error', (error) => this.fail(error.message));
    this.program.on('exit', () => this.fail('The program that reads pictures has ended.'));
  }

  ask(
    asked: Omit<PictureRequest, 'id'>,
    patience: number,
    onSilence: () => void,
  ): Promise<Omit<PictureReply, 'id'>> {
    const { places } = asked;
    const id = ++this.lastId;
    clearTimeout(this.idle);
    return new Promise((resolve) => {
      const timer = setTimeout(() => {
        // Its other pictures may still come; the next ones are read by another program.
        this.isUsable = false;
        if (!waiting.isRead) onSilence();
        const reason = waiting.isRead ? `${places[0]} takes too long to read.` : noAnswer(places).message;
        waiting.settle({ failure: { message: reason } });
      }, patience);
      const waiting: Waiting = {
        isRead: false,
        settle: (reply) => {
          clearTimeout(timer);
          this.waiting.delete(id);
          if (this.waiting.size === 0) this.rest();
          resolve(reply);
        },
      };
      this.waiting.set(id, waiting);
      const request: PictureRequest = { id, ...asked };
      this.program.send(request, (error) => {
        if (error) this.fail(error.message);
      });
    });
  }

  private rest(): void {
    this.idle = setTimeout(() => this.end(), this.isUsable ? IDLE_MS : 0).unref();
  }

  private end(): void {
    this.isUsable = false;
    this.program.kill('SIGKILL');
  }

  private fail(message: string): void {
    this.isUsable = false;
    for (const { settle } of this.waiting.values()) settle({ failure: { message } });
  }
}
