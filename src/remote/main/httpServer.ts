import type { Server } from 'node:http';
import { createAdaptorServer } from '@hono/node-server';
import { HttpApiPort } from '../httpAddress';
import { type OnCommand, printApi } from './httpRoutes';
import { SwitchedServer } from './switchedServer';

/** The local HTTP print API. */
export class HTTPServer extends SwitchedServer {
  onCommand: OnCommand | null = null;

  constructor(port = HttpApiPort) {
    const { fetch } = printApi(() => this.onCommand);
    const server = createAdaptorServer({ fetch }) as Server;
    // A connection kept for the next request would be closed at last, perhaps while that request is on its way: it
    // would be lost, and no program dares to repeat a print.
    server.prependListener('request', (_, response) => {
      response.shouldKeepAlive = false;
    });
    super('HTTPServer', port, server);
  }
}
