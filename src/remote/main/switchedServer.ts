import type { Server, Socket } from 'node:net';

/** How long what is still being answered may hold up the end of a server. */
const LAST_ANSWERS_MS = 5000;

/** A server for other programs, on all interfaces, that the user switches on and off. */
export class SwitchedServer {
  listening = false;
  updating = false;
  /** Hears each change, and why the server could not listen. */
  onListening: (listening: boolean, error?: Error) => void = () => {};
  private readonly sockets = new Set<Socket>();

  constructor(
    private readonly name: string,
    private readonly port: number,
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
    if (this.updating) console.info(`${this.name} start - already updating`);
    else if (this.listening) console.info(`${this.name} already started`);
    else {
      this.updating = true;
      this.server.listen(this.port);
    }
  }

  stop(): void {
    if (this.updating) console.info(`${this.name} stop - already updating`);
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

  protected disconnectAll(): void {
    for (const socket of this.sockets) socket.destroy();
  }

  private updateListening(error?: Error): void {
    this.updating = false;
    this.listening = this.server.listening;
    console.info(
      `${this.name} listening changed ${this.listening ? 'yes' : 'no'} ${error?.message ?? 'None'}`,
    );
    this.onListening(this.listening, error);
  }
}
