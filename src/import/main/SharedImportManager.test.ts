/*
 * Runs the manager against a real HTTP server on this computer and a real temporary folder, so
 * that redirects, cookies, time limits and files on the disk all take part. Each test starts a
 * server with serve, which gives back a function that builds links to it, and gets its managers
 * over a fresh folder from newManager. Both helpers register their cleanup with the running test.
 * The listener decides what a download meets, and the checks look at the folder as well as at what
 * the manager returns.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { SharedImportManager } from './SharedImportManager';

/** A server in place of the services, under several names of this computer. */
const serve = async (listener: RequestListener): Promise<(path: string, host?: string) => string> => {
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  const server = createServer(listener).listen(0, '127.0.0.1');
  await new Promise((done) => server.once('listening', done));
  onTestFinished(() => {
    server.close();
    // Closing alone would wait for the connections that a listener has left without an answer.
    server.closeAllConnections();
  });
  const { port } = server.address() as AddressInfo;
  return (path, host = '127.0.0.1') => `http://${host}:${port}/${path}`;
};

const newManager = () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-shared-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  // Both managers work on one folder; the impatient one gives up after a second of silence instead
  // of 20.
  return {
    folder,
    manager: new SharedImportManager(folder),
    impatient: new SharedImportManager(folder, 1000),
  };
};

test('Redirects are followed with the cookies of each host, and the file gets its own name', async () => {
  const seen: string[] = [];
  const url = await serve((request, response) => {
    seen.push(`${request.headers.host!.split(':')[0]} ${request.headers.cookie ?? '-'}`);
    // Built anew for each request, because url has no value until serve is done.
    const steps: Record<string, [number, Record<string, string | string[]>]> = {
      '/list.csv': [302, { Location: '/login', 'Set-Cookie': ['a=1; Path=/x', 'b=2; Domain=.com'] }],
      '/login': [303, { Location: url('file', 'localhost'), 'Set-Cookie': 'a=3' }],
      '/file': [
        200,
        { 'Content-Disposition': "attachment; filename*=UTF-8''..%2F..%2FCaf%C3%A9%20List.csv" },
      ],
    };
    response.writeHead(...steps[request.url!]!).end('City\nRome\n');
  });
  const { folder, manager } = newManager();
  const { id, sharedConfig } = await manager.create(url('list.csv'));
  expect(seen).toEqual(['127.0.0.1 -', '127.0.0.1 a=1; b=2', 'localhost -']);
  expect(sharedConfig).toMatchObject({
    provider: '127.0.0.1',
    path: join(folder, id, `${sharedConfig.name}.csv`),
  });
  // The addresses after the first have no part with a dot, so the header gives the name before
  // "list.csv" can. Its %20 becomes a space and the other escapes are dropped, the slashes of
  // "..%2F" among them.
  expect(sharedConfig.name).toMatch(/Caf List$/);
  expect(readFileSync(sharedConfig.path, 'utf8')).toBe('City\nRome\n');
  expect(await manager.getAll()).toMatchObject({ [id]: { sharedConfig } });
});

test('A refresh that fails in any way leaves the last good file and its record', async () => {
  // The server looks this up at each request, so one link can succeed first and fail later.
  let answer: RequestListener = (_, response) => response.end('City\nRome\n');
  const url = await serve((request, response) => answer(request, response));
  const { folder, manager, impatient } = newManager();
  const { id, sharedConfig } = await manager.create(url('list.csv'));
  const faults: [RequestListener, RegExp][] = [
    [(_, response) => response.writeHead(403).end(), /restricted, require authentication/],
    [
      (_, response) => response.writeHead(500).end(),
      /^Failed to download file: HTTP 500 Internal Server Error$/,
    ],
    [
      (_, response) => response.writeHead(302).end(),
      /^Failed to download file: Error: Redirect .+ Location header$/,
    ],
    [
      (_, response) => response.writeHead(302, { Location: '/on' }).end(),
      /Error: Too many redirects \(max: 10\)$/,
    ],
    // Who isn't signed in any more gets a page, and the server calls that a success.
    [
      (_, response) => response.end('<!DOCTYPE html><html><title>Sign in</title><form><input></form>'),
      /^The link leads to no data file but the web page "Sign in"\./,
    ],
    [(_, response) => response.end('{"error":"expired"}'), /^The link leads to no data file\.$/],
    // Never answers, stops in the middle, breaks off.
    [() => {}, /^Failed to download file: .*The server does not answer\.$/],
    [(_, response) => response.write('City\nBo'), /^Failed to save file: The server does not answer\.$/],
    [
      (_, response) => {
        // Promises 99 bytes and sends 7. The pause lets these arrive, so that the break comes
        // while saving and not while asking.
        response.writeHead(200, { 'Content-Length': '99' }).write('City\nBo');
        setTimeout(() => response.destroy(), 50);
      },
      /^Failed to save file: /,
    ],
  ];
  // Holds updatedAt as well, so even a record rewritten with the same link would be noticed.
  const before = await manager.getAll();
  for (const [fault, message] of faults) {
    answer = fault;
    // Only faults that end by silence need the short limit.
    const waiting = message.source.includes('does not answer') ? impatient : manager;
    await expect(waiting.refresh(id)).rejects.toThrow(message);
    expect(readFileSync(sharedConfig.path, 'utf8')).toBe('City\nRome\n');
  }
  expect(await manager.getAll()).toEqual(before);
  // The ".part" file beside the good one has to be gone after each failure.
  expect(readdirSync(join(folder, id))).toEqual(['list.csv']);

  answer = (_, response) => response.end('City\nBonn\n');
  const refreshed = await manager.refresh(id);
  expect(readFileSync(refreshed.sharedConfig.path, 'utf8')).toBe('City\nBonn\n');
  expect(refreshed.sharedConfig).toMatchObject({ originalUrl: url('list.csv') });
});

test('A table that a shop saves as a web page is data', async () => {
  // Passes because the link ends in ".xls" and the page has a table, but no form, input or script.
  const page = '<html><table><tr><td>City</td></tr><tr><td>Rome</td></tr></table></html>';
  const url = await serve((_, response) => response.end(page));
  const { manager } = newManager();
  const { sharedConfig } = await manager.create(url('orders.xls'));
  expect(readFileSync(sharedConfig.path, 'utf8')).toBe(page);
});

test('Only sources of the store are deleted', async () => {
  const url = await serve((_, response) => response.end('City\nRome\n'));
  const { folder, manager } = newManager();
  const { id } = await manager.create(url('list.csv'));
  // Joined to the folder, this id would mean its parent, and deleting is recursive.
  await expect(manager.delete('..')).rejects.toThrow('Shared import not found: ..');
  await expect(manager.create('https://shop.example/page')).rejects.toThrow('Invalid or unsupported URL');
  await manager.delete(id);
  // Neither the record nor the folder of the deleted source is left, and the refused link has made
  // none.
  expect(readdirSync(folder)).toEqual([]);
});

test('A damaged record hides no other source', async () => {
  const url = await serve((_, response) => response.end('City\nRome\n'));
  const { folder, manager } = newManager();
  const { id } = await manager.create(url('list.csv'));
  writeFileSync(join(folder, 'damaged.json'), '{"id":');
  expect(Object.keys(await manager.getAll())).toEqual([id]);
  // A refresh looks up its record among all of them, so it has to get past the damaged one, too.
  await manager.refresh(id);
});
