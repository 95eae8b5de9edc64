/*
 * Runs the server on a real port and talks to it through sockets, because both behaviours tested
 * here, the reply to an unreadable request and the closing of connections, lie below the routes.
 */
import { Agent, get } from 'node:http';
import { type AddressInfo, connect } from 'node:net';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test, vi } from 'vitest';
import { HTTPServer } from './httpServer';

class Started extends HTTPServer {
  get address(): AddressInfo {
    return this.server.address() as AddressInfo;
  }
}

const start = async (): Promise<Started> => {
  const server = new Started(0);
  // Registered before the start, so the server is stopped even if the wait below fails.
  onTestFinished(() => server.stop());
  server.start();
  await vi.waitFor(() => expect(server.listening).toBe(true));
  return server;
};

test('An address with bare letters of any character set is answered with the way to mend it', async () => {
  const { port } = (await start()).address;
  const socket = connect(port, '127.0.0.1');
  // In latin1 `\xfc` is the single byte FC, which is not valid UTF-8. A raw socket sends it
  // unchanged, where an HTTP client would refuse or escape it.
  socket.write(Buffer.from("GET /api/v1/print?variables=NAME:'M\xfcller' HTTP/1.1\r\n\r\n", 'latin1'));
  expect(await text(socket)).toMatch(/^HTTP\/1.1 400 .*must be written as UTF-8/s);
});

test('No connection waits for a next request, which its end could swallow', async () => {
  const server = await start();
  const agent = new Agent({ keepAlive: true });
  const { port } = server.address;
  const closed = await new Promise<boolean>((done, fail) => {
    get({ agent, port, host: '127.0.0.1', path: '/api/v1/' }, (answer) => {
      answer.resume();
      answer.socket.once('close', () => done(true));
      setTimeout(() => done(false), 1000);
    }).on('error', fail);
  });
  expect(closed).toBe(true);
});
