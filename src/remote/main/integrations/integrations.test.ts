/*
 * Tests integrations from the set-up link to the deletion, and the encryption of their records.
 * The first test is one sequence over a single manager and browser client: each step needs the
 * state that the earlier ones left. What passes through the broker or the file server is awaited
 * with `vi.waitFor`, while what the manager does itself is checked at once. The other two tests
 * need no network.
 */
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { createServer as createHttpServer } from 'node:http';
import { type AddressInfo, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Aedes } from 'aedes';
import { connect, type MqttClient } from 'mqtt';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { PrinterRecord } from '../../../model/records';
import { IntegrationManager, type Integrations } from './integrationManager';
import { readCredentials } from './integrationService';
import { joinMqttChannel } from './mqttPushChannel';
import { protectIntegrations, revealIntegrations, withoutSecrets } from './storedIntegrations';

// An integration's whole life, with a real broker as the push service and a real server that has the file.

const folder = mkdtempSync(join(tmpdir(), 'integrations-'));
const broker = new Aedes();
const servers: Server[] = [];
/**
 * Port 0 lets the system choose a free one, so the real port is known only after listening; the
 * list lets `afterAll` close each server.
 */
const listen = async (server: Server): Promise<number> => {
  servers.push(server);
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return (server.address() as AddressInfo).port;
};
let pushAddress: string;
let fileAddress: string;
let browser: MqttClient;

beforeAll(async () => {
  await broker.listen();
  pushAddress = `mqtt://127.0.0.1:${await listen(createServer(broker.handle))}`;
  const files = createHttpServer((request, response) => {
    // The name tries to climb two folders up; the first test expects the file in the integration's
    // own folder all the same.
    response.setHeader('Content-Disposition', `attachment; filename="../../${request.url?.slice(1)}"`);
    response.end('NAME\nAnn');
  });
  fileAddress = `http://127.0.0.1:${await listen(files)}`;
  browser = connect(pushAddress);
});
afterAll(async () => {
  browser.end(true);
  broker.close();
  for (const server of servers) server.close();
  rmSync(folder, { recursive: true, force: true });
});

const acceptance = (credentials: object) => Buffer.from(JSON.stringify(credentials)).toString('base64');
/**
 * Answers both questions, the one about the link and the acceptance. `token` is there the first
 * time already, but the first test expects the record to keep null until the user accepts.
 */
const setup = {
  integration: { id: 'i1' },
  client: { id: 'c1' },
  otp: '123',
  token: acceptance({ subToken: 'key', channel: 'ch_i1_c1', userId: 'machine_7' }),
};

test('an integration is set up, accepted, sees this computer, sends a file and is deleted', async () => {
  const changes: Integrations[] = [];
  const asked: unknown[] = [];
  const manager = new IntegrationManager({
    folder,
    askService: async (...request) => {
      asked.push(request);
      return setup;
    },
    joinChannel: joinMqttChannel(pushAddress),
    onChange: (records) => changes.push(records),
  });
  const record = () => manager.records.c1;
  // No channel is open yet; the list waits in the manager and reaches the browser after the
  // acceptance.
  manager.updatePinnedDocs(['/labels/Shelf.tqc']);

  const token = 'x'.repeat(64);
  // 63 characters are refused without asking. The valid token is asked about twice, but `c1`
  // exists by the second time, so two questions make one change.
  await manager.tryToken('x'.repeat(63));
  await manager.tryToken(token);
  await manager.tryToken(token);
  expect(asked).toEqual([
    [token, false],
    [token, false],
  ]);
  expect(changes).toHaveLength(1);
  expect(record()).toMatchObject({ accepted: false, setup: token, token: null });

  const seen: unknown[] = [];
  browser.on('message', (_topic, payload) => seen.push(JSON.parse(payload.toString() || 'null')));
  await browser.subscribeAsync('ch_i1_c1/present/machine_7');
  await manager.acceptIntegration('c1');
  expect(record()).toMatchObject({ accepted: true, setup: null, otp: '123' });
  await vi.waitFor(() => expect(seen.at(-1)).toEqual({ designs: ['Shelf'] }));
  const printer = PrinterRecord({ id: 'P', name: 'Zebra' });
  // The mock printer is dropped, and the designs sent earlier stay in the state beside the new
  // list.
  manager.updatePrinterList([PrinterRecord({ id: 'MockImage' }), printer]);
  await vi.waitFor(() =>
    expect(seen.at(-1)).toEqual({
      designs: ['Shelf'],
      printers: [{ id: 'P', name: 'Zebra', nickname: null }],
    }),
  );

  await browser.publishAsync('ch_i1_c1/present/browser_7', '{}', { retain: true });
  await vi.waitFor(() => expect(record()).toMatchObject({ ready: true, otp: null, subscribed: true }));
  await browser.publishAsync('ch_i1_c1/present/browser_7', '', { retain: true });
  await vi.waitFor(() => expect(record()?.ready).toBe(false));

  const announce = (publisher: string, name: string) => {
    const message = { type: 'DOWNLOAD', url: `${fileAddress}/${name}`, reference: 'Sheet 1' };
    return browser.publishAsync(`ch_i1_c1/messages/${publisher}`, JSON.stringify(message), { qos: 1 });
  };
  // The second comes within the 500 ms delay and cancels the first. The stranger's is ignored
  // before it touches the timer, so only list.csv is fetched.
  await announce('integration_7', 'early.csv');
  await announce('integration_7', 'list.csv');
  await announce('stranger', 'bad.csv');
  const own = join(folder, 'ch_i1_c1', 'machine_7');
  const path = join(own, 'list.csv');
  await vi.waitFor(() => expect(record()?.filePath).toBe(path), 3000);
  expect(record()?.client).toEqual({ id: 'c1', reference: 'Sheet 1' });
  expect(readFileSync(path, 'utf8')).toBe('NAME\nAnn');
  expect(existsSync(join(own, 'early.csv')) || existsSync(join(own, 'bad.csv'))).toBe(false);

  // list.csv was the folder's only file, so the emptied folder goes too. The null seen last shows
  // that the manager cleared its presence on leaving.
  await manager.deleteIntegration('c1');
  expect(manager.records).toEqual({});
  expect(existsSync(own)).toBe(false);
  await vi.waitFor(() => expect(seen.at(-1)).toBeNull());
});

test('credentials that would leave the download folder are refused', () => {
  const read = (credentials: object) => () => readCredentials(acceptance(credentials), 'i1', 'c1');
  const good = { subToken: 'key', channel: 'ch_i1_c1', userId: 'machine_7' };
  expect(read(good)()).toEqual(good);
  expect(read({ ...good, userId: '../..' })).toThrow();
  expect(read({ ...good, channel: 'ch_i1_c2' })).toThrow();
});

test('the settings file and the windows see no secret, and the next start has them again', () => {
  const key = Buffer.alloc(32, 7);
  const records = { c1: { ...changesOf(setup), filePath: '/list.csv' } } as unknown as Integrations;
  const stored = protectIntegrations(records, key);
  for (const visible of [stored, withoutSecrets(records)]) {
    expect(JSON.stringify(visible)).not.toContain(setup.token);
    expect(visible.c1?.filePath).toBe('/list.csv');
  }
  expect(revealIntegrations(stored, key).c1?.token).toBe(setup.token);
  // Another key makes the decryption fail: the token is lost, but nothing is thrown. Records that
  // were never encrypted come back with their token as it was.
  expect(revealIntegrations(stored, Buffer.alloc(32)).c1?.token).toBeNull();
  expect(revealIntegrations(records, key).c1?.token).toBe(setup.token);
});

/**
 * Declared below its use, which works because the tests run after the whole module has been
 * evaluated.
 */
const changesOf = ({ integration, client, token }: typeof setup) => ({ integration, client, token });
