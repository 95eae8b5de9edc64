import { Agent, get } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test, vi } from 'vitest';
import { HTTPServer } from './httpServer';

class Started extends HTTPServer {
  get address(): AddressInfo {
    return this.server.address() as AddressInfo;
  }
}

test('No connection waits for a next request, which its end could swallow', async () => {
  const server = new Started(0);
  onTestFinished(() => server.stop());
  server.start();
  await vi.waitFor(() => expect(server.listening).toBe(true));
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
