import type { Server, Socket } from 'node:net';
import { wait } from '../../lib/promises';

/** How long what is still being answered may hold up the end of a server. */
const LAST_ANSWERS_MS = 5000;

/** The same at the end of the program. */
const END_MS = 1000;
const LOOK_MS = 20;

/** How often a port that another program has is tried again. */
const RETRY_MS = 5000;

/** A server for other programs, on all interfaces, that the user switches on and off. */
export class SwitchedServer {
  listening = false;
  updating = false;
  private retry: NodeJS.Timeout | undefined;
  private lastFault = '';
  private isWanted = false;
  /** Hears each change, and each time why the server could not listen: it tries again until it is stopped. */
  onListening: (listening: boolean, error?: Error) => void = () => {};
  private readonly sockets = new Set<Socket>();

  constructor(
    private readonly name: string,
    readonly port: number,
    protected readonly server: Server,
  ) {
    server.on('connection', (socket: Socket) => {
      this.sockets.add(socket);
      socket.once('close', () => this.sockets.delete(socket));
    });
    server.on('listening', () => this.updateListening());
    server.on('error', (error) => this.updateListening(error));
  }

  /** Whether it tries again to get its port. */
  get isWaiting(): boolean {
    return this.retry !== undefined;
  }

  start(): void {
    this.isWanted = true;
    clearTimeout(this.retry);
    this.retry = undefined;
    if (this.updating) console.info(`${this.name} start - already updating`);
    else if (this.listening) console.info(`${this.name} already started`);
    else {
      this.updating = true;
      this.server.listen(this.port);
    }
  }

  stop(): void {
    this.isWanted = false;
    const { isWaiting } = this;
    clearTimeout(this.retry);
    this.retry = undefined;
    if (isWaiting) this.updateListening();
    else if (this.updating) console.info(`${this.name} stop - already updating`);
    else if (!this.listening) console.info(`${this.name} already stopped`);
    else {
      this.updating = true;
      const patience = setTimeout(() => this.disconnectAll(), LAST_ANSWERS_MS);
      this.server.close(() => {
        clearTimeout(patience);
        this.updateListening();
      });
    }
  }

  /** Takes no more connections. Resolves when the last answers have gone out, or nobody takes them. */
  async end(patience = END_MS): Promise<void> {
    this.isWanted = false;
    clearTimeout(this.retry);
    this.server.close();
    const until = performance.now() + patience;
    while (this.sockets.size > 0 && performance.now() < until) await wait(LOOK_MS);
  }

  protected disconnectAll(): void {
    for (const socket of this.sockets) socket.destroy();
  }

  private updateListening(error?: Error): void {
    this.updating = false;
    this.listening = this.server.listening;
    if (error && !this.listening && this.isWanted)
      this.retry = setTimeout(() => this.start(), RETRY_MS).unref();
    const fault = error?.message ?? 'None';
    if (!error || fault !== this.lastFault)
      console.info(`${this.name} listening changed ${this.listening ? 'yes' : 'no'} ${fault}`);
    this.lastFault = fault;
    this.onListening(this.listening, error);
    // It was switched off while it began.
    if (this.listening && !this.isWanted) this.stop();
  }
}
