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
  /** Until its last messages have gone out. */
  listening = false;
  /** It begins or ends. */
  updating = false;
  private isWanted = false;
  private retry: NodeJS.Timeout | undefined;
  private told = '';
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

  start(): void {
    this.isWanted = true;
    this.change();
  }

  stop(): void {
    this.isWanted = false;
    this.change();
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

  /** Begins or ends as it was switched last. */
  private change(): void {
    clearTimeout(this.retry);
    if (this.updating || this.isWanted === this.listening) return;
    this.updating = true;
    if (this.isWanted) this.server.listen(this.port);
    else {
      const patience = setTimeout(() => this.disconnectAll(), LAST_ANSWERS_MS);
      this.server.close(() => {
        clearTimeout(patience);
        this.updateListening();
      });
    }
  }

  private updateListening(error?: Error): void {
    this.updating = false;
    this.listening = this.server.listening;
    const change = `${this.listening ? 'yes' : 'no'} ${error?.message ?? 'None'}`;
    if (change !== this.told) console.info(`${this.name} listening changed ${change}`);
    this.told = change;
    this.onListening(this.listening, this.isWanted ? error : undefined);
    if (error) this.retry = setTimeout(() => this.change(), RETRY_MS).unref();
    else this.change();
  }
}
