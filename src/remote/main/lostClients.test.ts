/*
 * Lets one client with a lasting session visit a real broker three times and checks which messages
 * reach it. The visits share `told`, so its order shows both what was kept between them and what
 * was dropped. The limit is 50 missed messages: one message missed is delivered at the next visit,
 * sixty are not.
 */
import { type AddressInfo, createServer } from 'node:net';
import { Aedes } from 'aedes';
import { connectAsync } from 'mqtt';
import { expect, onTestFinished, test } from 'vitest';
import { forgetLostClients } from './lostClients';

test('Messages are kept for a client that is away, but not for ever', async () => {
  const broker = new Aedes();
  await broker.listen();
  forgetLostClients(broker, 50);
  const server = createServer((socket) => void broker.handle(socket));
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  onTestFinished(() => {
    broker.close();
    server.close();
  });
  const { port } = server.address() as AddressInfo;
  const publish = (payload: string) =>
    new Promise((done) =>
      broker.publish({ cmd: 'publish', topic: 'news', payload, qos: 2, retain: false, dup: false }, done),
    );
  const told: string[] = [];
  const visit = async (last: string) => {
    // The broker keeps messages only for a session that isn't clean, and finds it again only by
    // the same client id.
    const client = await connectAsync(`mqtt://127.0.0.1:${port}`, { clientId: 'dashboard', clean: false });
    client.on('message', (_topic, message) => told.push(message.toString()));
    await client.subscribeAsync('news', { qos: 1 });
    await publish(last);
    // Leaving before the message has arrived would leave it for the next visit and spoil the
    // order.
    await expect.poll(() => told, { timeout: 10_000 }).toContain(last);
    await client.endAsync();
  };
  await visit('first');
  await publish('missed');
  await visit('second');
  expect(told).toEqual(['first', 'missed', 'second']);
  // The 51st of these, at the latest, exceeds the limit of 50. The subscription goes with the kept
  // messages, so the later ones aren't kept either.
  for (let number = 0; number < 60; number++) await publish(`lost ${number}`);
  await visit('third');
  expect(told).toEqual(['first', 'missed', 'second', 'third']);
});
