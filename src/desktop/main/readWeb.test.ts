/*
 * Runs readWeb against small local servers that answer well, badly or not at all. Each server
 * belongs to one test and ends with it.
 */
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';
import { readWeb } from './readWeb';

const serve = async (answer: RequestListener): Promise<string> => {
  const server = createServer(answer);
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => {
    // Some answers here never end, and closing the server alone would wait for their connections.
    server.closeAllConnections();
    server.close();
  });
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
};

/**
 * Small enough that 5000 bytes are too many, and that silence fails after 200 ms.
 */
const limits = { ms: 200, bytes: 1000 };

test('reads what is there', async () => {
  const address = await serve((_request, response) => response.end('picture'));
  expect(Buffer.from(await readWeb(address)).toString()).toBe('picture');
});

// The last two differ in when the time runs out: before the headers, or while the body is read.
// One signal covers both.
test.each<[string, RequestListener, string]>([
  ['a missing picture', (_request, response) => response.writeHead(404).end(), 'answered 404'],
  ['an endless picture', (_request, response) => response.write(Buffer.alloc(5000)), 'sent more than'],
  ['an address that never answers', () => {}, 'timeout'],
  ['a picture that stops arriving', (_request, response) => response.write('half'), 'timeout'],
])('gives up on %s', async (_name, answer, message) => {
  await expect(readWeb(await serve(answer), limits)).rejects.toThrow(message);
});

test('reads no files', async () => {
  await expect(readWeb('file:///etc/passwd')).rejects.toThrow('file: addresses cannot be read');
});
