import type { Server } from 'node:http';
import { createAdaptorServer } from '@hono/node-server';
import { type OnCommand, printApi } from './httpRoutes';
import { SwitchedServer } from './switchedServer';

export const HttpApiPort = 11180;

/** The local HTTP print API. */
export class HTTPServer extends SwitchedServer {
  onCommand: OnCommand | null = null;

  constructor(port = HttpApiPort) {
    const { fetch } = printApi(() => this.onCommand);
    super('HTTPServer', port, createAdaptorServer({ fetch }) as Server);
  }
}
