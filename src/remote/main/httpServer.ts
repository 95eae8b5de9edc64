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
    super('HTTPServer', port, createAdaptorServer({ fetch }) as Server);
  }
}
