import type { Server } from 'node:http';
import { createAdaptorServer } from '@hono/node-server';
import { type OnCommand, printApi } from './httpRoutes';

export const HttpApiPort = 11180;

/** How long requests that still wait for a printer may hold up the end of the server. */
const LAST_ANSWERS_MS = 5000;

/** The local HTTP print API. */
export class HTTPServer {
  listening = false;
  updating = false;
  onListening: (listening: boolean, error?: Error) => void = () => {};
  onCommand: OnCommand | null = null;
  private readonly server: Server;

  constructor(private readonly port = HttpApiPort) {
    this.server = createAdaptorServer({ fetch: printApi(() => this.onCommand).fetch }) as Server;
    this.server.on('listening', () => {
      this.updating = false;
      this.listening = true;
      console.info('HTTPServer started');
      this.updateListening();
    });
    this.server.on('error', (error) => {
      this.updating = false;
      this.updateListening(error);
    });
  }

  start(): void {
    if (this.updating) console.info('HTTPServer start - already updating');
    else if (this.listening) console.info('HTTPServer already started');
    else {
      this.updating = true;
      this.server.listen(this.port);
    }
  }

  stop(): void {
    if (this.updating) console.info('HTTPServer stop - already updating');
    else if (!this.listening) console.info('HTTPServer already stopped');
    else this.close();
  }

  private close(): void {
    this.updating = true;
    const patience = setTimeout(() => this.server.closeAllConnections(), LAST_ANSWERS_MS);
    this.server.close((error) => {
      clearTimeout(patience);
      this.updating = false;
      if (error) {
        console.error('HTTPServer stop error', error);
        return;
      }
      this.listening = false;
      console.info('HTTPServer stopped');
      this.updateListening();
    });
  }

  updateListening(error?: Error): void {
    console.info(`HTTPServer listening changed ${this.listening ? 'yes' : 'no'} ${error?.message ?? 'None'}`);
    this.onListening(this.listening, error);
  }
}
