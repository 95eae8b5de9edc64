import type { Server } from 'node:http';
import { createAdaptorServer } from '@hono/node-server';
import { ADDRESS_FAULT } from '../receivedText';
import { type OnCommand, printApi } from './httpRoutes';
import { SwitchedServer } from './switchedServer';

/** The local HTTP print API. */
export class HTTPServer extends SwitchedServer {
  onCommand: OnCommand | null = null;

  constructor(port: number) {
    const { fetch } = printApi(() => this.onCommand);
    const server = createAdaptorServer({ fetch }) as Server;
    // A connection kept for the next request would be closed at last, perhaps while that request is on its way: it
    // would be lost, and no program dares to repeat a print.
    server.prependListener('request', (_, response) => {
      response.shouldKeepAlive = false;
    });
    server.on('clientError', ({ code = '' }: NodeJS.ErrnoException, socket) => {
      const [status, error] = faults[code] ?? ['400 Bad Request', 'The request can not be read.'];
      if (!socket.writable) return void socket.destroy();
      const head = `HTTP/1.1 ${status}\r\nContent-Type: application/json\r\nConnection: close`;
      socket.end(`${head}\r\n\r\n${JSON.stringify({ error })}`);
    });
    super('HTTPServer', port, server);
  }
}

/** What never becomes a request, and how its sender can mend it. */
const faults: Readonly<Record<string, [status: string, error: string]>> = {
  HPE_INVALID_URL: ['400 Bad Request', ADDRESS_FAULT],
  HPE_HEADER_OVERFLOW: [
    '431 Request Header Fields Too Large',
    'The address is too long: send its fields as JSON, with POST.',
  ],
};
