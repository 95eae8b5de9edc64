/*
 * Connects real clients to a real broker and makes one of them stop reading. The other must be
 * able to publish all the same, and the lazy one must lose its connection. Cleaning up is
 * registered as soon as a server or client exists, so a failing test leaves none behind.
 */
import type { AddressInfo } from 'node:net';
import { connectAsync, type MqttClient } from 'mqtt';
import { expect, onTestFinished, test, vi } from 'vitest';
import { MQTTServer } from './mqttServer';

/**
 * Port 0 lets the system choose a free port, which only the inner server knows.
 */
class Started extends MQTTServer {
  get address(): AddressInfo {
    return this.server.address() as AddressInfo;
  }
}

const start = async () => {
  for (const level of ['info', 'warn'] as const) vi.spyOn(console, level).mockImplementation(() => {});
  const server = new Started(0);
  onTestFinished(() => server.stop());
  server.start();
  await vi.waitFor(() => expect(server.listening).toBe(true), patience);
  const join = async (): Promise<MqttClient> => {
    // Without reconnecting, a client that was let go stays away.
    const client = await connectAsync(`mqtt://127.0.0.1:${server.address.port}`, { reconnectPeriod: 0 });
    onTestFinished(() => void client.end(true));
    return client;
  };
  return { server, join };
};

/** On a busy computer, a client may hear late that its connection has closed. */
const patience = { timeout: 10_000 };
const MEGABYTE = 'x'.repeat(2 ** 20);

test('A client that has stopped reading holds up no other one, and is let go', async () => {
  const { server, join } = await start();
  const taken: string[] = [];
  server.onPublish = (topic) => taken.push(topic);
  const lazy = await join();
  let isGone = false;
  lazy.on('error', () => {}).once('close', () => (isGone = true));
  await lazy.subscribeAsync('#');
  // Unpiping alone would not do: the socket must also be paused, so that the data piles up on the
  // broker's side.
  lazy.stream.unpipe().pause();
  const shop = await join();
  for (let number = 0; number < 60; number++) await shop.publishAsync(`busy/${number}`, MEGABYTE, { qos: 1 });
  await shop.publishAsync('$TV/print', '{}', { qos: 1 });
  // With QoS 1 each publish waits for its receipt, so all 60 and the command have been heard by
  // now.
  expect(taken).toHaveLength(61);
  // A paused stream doesn't notice its end; it has to read on to report the close.
  lazy.stream.resume();
  await vi.waitFor(() => expect(isGone).toBe(true), patience);
}, 15_000);
