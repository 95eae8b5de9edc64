import { readFileSync } from 'node:fs';
import { createServer } from 'node:http';
import { type AddressInfo, createServer as createTcpServer, type Server, type Socket } from 'node:net';
import { resolve } from 'node:path';
import { Aedes } from 'aedes';
import { connectAsync, type MqttClient } from 'mqtt';
import { onTestFinished } from 'vitest';

const page = readFileSync(resolve(import.meta.dirname, '../docs/integrations.md'), 'utf8');

/** The message that docs/integrations.md shows, by its first field: who builds such a service copies it. */
const documented = (field: string) => {
  const example = new RegExp(`(?:^ {4}|\`)(\\{"${field}": .*?\\})(?:\`|$)`, 'm').exec(page);
  return JSON.parse(example![1]!);
};

const listen = async (server: Server): Promise<number> => {
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  return (server.address() as AddressInfo).port;
};

export const setupToken = 'Secret0setup'.padEnd(64, '7');
const subToken = 'Secret0channel';
const channel = 'ch_shop_till4';
export const userId = 'machine_4711';

/**
 * Another system: the service that sets it up, the push service that it speaks through, and its rows. Only who has
 * the channel's key may connect, and nobody writes in the name of another.
 */
export const startPushService = async () => {
  const files = new Map<string, string>();
  const fetched: string[] = [];
  let refused = '';
  let commonName = '';
  let failing = '';
  const web = createServer(({ url = '' }, response) => {
    if (url.startsWith('/client/')) {
      if (!url.includes(setupToken) || url.endsWith(refused || ' ')) return response.writeHead(404).end();
      const payload = Buffer.from(JSON.stringify({ subToken, channel, userId })).toString('base64url');
      const accepted = { otp: 'Secret0code', token: `header.${payload}.signature` };
      const answer = documented('integration');
      return response.end(JSON.stringify(url.endsWith('?accept=true') ? { ...answer, ...accepted } : answer));
    }
    fetched.push(url);
    if (url === failing) {
      failing = '';
      return response.writeHead(503).end();
    }
    response.writeHead(200, { 'Content-Disposition': `attachment; filename="..${commonName || url}.csv"` });
    response.end(files.get(url));
  });
  const service = `http://127.0.0.1:${await listen(web)}`;

  const broker = await Aedes.createBroker();
  broker.authenticate = (client, username, password, done) => {
    done(null, username === client.id && String(password) === subToken);
  };
  broker.authorizePublish = (client, { topic }, done) =>
    done(client && !topic.endsWith(`/${client.id}`) ? new Error('not yours') : null);
  const sockets: Socket[] = [];
  let isOpen = true;
  const push = createTcpServer((socket) => {
    if (!isOpen) return socket.destroy();
    sockets.push(socket);
    broker.handle(socket);
  });
  const pushAddress = `mqtt://127.0.0.1:${await listen(push)}`;
  onTestFinished(() => {
    web.close();
    push.close();
    broker.close();
  });

  const join = async (id: string): Promise<MqttClient> => {
    const will = {
      topic: `${channel}/presence/${id}`,
      payload: Buffer.alloc(0),
      qos: 1,
      retain: true,
    } as const;
    const client = await connectAsync(pushAddress, { clientId: id, username: id, password: subToken, will });
    onTestFinished(() => void client.end(true));
    return client;
  };
  const now = () => `${Date.now()}0000`;
  return {
    settings: { integrationService: service, pushService: pushAddress },
    fetched,
    /** All files have one name from now on, and this one can't be had at once. */
    sendOrders: (first: string) => {
      commonName = '/orders';
      failing = first;
    },
    /** Refuses requests that end so. */
    refuse: (end: string) => {
      refused = end;
    },
    /** Every connection that there ever was. */
    sockets,
    /** The other side's page in a browser: what it knows of the computer, as it is told. */
    openBrowser: async () => {
      const id = userId.replace('machine_', 'browser_');
      const client = await join(id);
      const states: (null | { printers: { id: string }[]; designs: string[] })[] = [];
      client.on('message', (_, state) => states.push(state.length > 0 ? JSON.parse(state.toString()) : null));
      await client.subscribeAsync(`${channel}/presence/${userId}`, { qos: 1 });
      await client.publishAsync(`${channel}/presence/${id}`, '{}', { qos: 1, retain: true });
      return { client, states };
    },
    /** Announces rows; the same time token is the same announcement. */
    announce: (rows: string, timetoken = now(), publisher = userId.replace('machine_', 'integration_')) => {
      const path = `/rows/${files.size}`;
      files.set(path, rows);
      const { message } = documented('timetoken');
      const topic = `${channel}/message/${publisher}`;
      const payload = JSON.stringify({ timetoken, message: { ...message, url: service + path } });
      broker.publish({ cmd: 'publish', topic, payload, qos: 1, retain: false, dup: false }, () => {});
      return timetoken;
    },
    /** Cuts every connection; nobody gets through until it opens again. */
    cut: () => {
      isOpen = false;
      for (const socket of sockets) socket.destroy();
    },
    open: () => {
      isOpen = true;
    },
  };
};
