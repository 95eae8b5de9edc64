/*
 * Starts the program with its HTTP server and MQTT broker on free ports and hands tests the means
 * to talk to both. Designs are copied into a fresh data folder and listed in the settings before
 * the start, and the function returns only when both servers are up. A test that follows the
 * status topic should subscribe before it sends its command.
 */
import { execFile } from 'node:child_process';
import { copyFileSync, truncateSync, writeFileSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { connectAsync } from 'mqtt';
import { onTestFinished } from 'vitest';
import { startTavrel, testFolder, until } from './helper';

const examples = resolve(import.meta.dirname, '../examples');

/** The examples under short names; "Cut" is damaged. */
const pinned = {
  A: 'Shipping label',
  B: 'Shipping label',
  Badge: 'Badge',
  Product: 'Product label',
  Cut: 'Shipping label',
};

/**
 * What a test adds to the usual start. The two port variables are set last and can't be replaced
 * through env.
 */
export interface ServerOptions {
  readonly env?: NodeJS.ProcessEnv;
  /** Names of further pinned designs, and the examples that they are copies of. */
  readonly designs?: Readonly<Record<string, string>>;
  /**
   * Laid over the usual settings, so a pinnedDocs given here replaces the whole list. Both servers
   * have to stay on, because the start waits for them.
   */
  readonly settings?: object;
}

/** Starts the program with both servers on, and designs pinned for other programs. */
export const startServers = async (options: ServerOptions = {}) => {
  const designs = { ...pinned, ...options.designs };
  const data = testFolder();
  for (const [name, example] of Object.entries(designs))
    copyFileSync(join(examples, `${example}.tqc`), join(data, `${name}.tqc`));
  // Keeps the first 9999 bytes, so the design breaks off in the middle.
  truncateSync(join(data, 'Cut.tqc'), 9999);
  const pinnedDocs = Object.keys(designs).map((name) => join(data, `${name}.tqc`));
  const settings = { httpEnabled: true, mqttEnabled: true, pinnedDocs, ...options.settings };
  writeFileSync(join(data, 'Settings'), JSON.stringify(settings));
  const [http, mqtt] = [await freePort(), await freePort()];
  const env = { ...options.env, TAVREL_HTTP_PORT: String(http), TAVREL_MQTT_PORT: String(mqtt) };
  const app = await startTavrel({ data, env });
  const get = (path: string, fields: Record<string, string>) =>
    fetch(`http://127.0.0.1:${http}/api/v1/${path}?${new URLSearchParams(fields)}`);
  await until(async () => (await get('', {}).catch(() => null)) !== null, 'No HTTP server');
  // The broker is not probed with a connection; its line in the log tells that it listens.
  await until(async () => app.log('main.log').includes('MQTTServer listening changed yes'), 'No MQTT broker');
  return {
    app,
    data,
    /** For another start with the same folder and ports. */
    env,
    get,
    httpAddress: `http://127.0.0.1:${http}`,
    mqttAddress: `mqtt://127.0.0.1:${mqtt}`,
    /** What curl prints; the path begins behind "/api/v1/". */
    curl: (path: string, ...args: string[]) =>
      run('curl', ['-sS', '--globoff', ...args, `http://127.0.0.1:${http}/api/v1/${path}`]),
    publish: (topic: string, message: string) =>
      run('mosquitto_pub', ['-h', '127.0.0.1', '-p', String(mqtt), '-t', topic, '-m', message]),
  };
};

export interface Told {
  readonly requestRef?: string;
  /**
   * An object for the steps of a command, or a plain text when a label has failed.
   */
  readonly status: unknown;
}

/** What the program publishes about commands from now on. */
export const followStatus = async (mqttAddress: string): Promise<Told[]> => {
  const client = await connectAsync(mqttAddress);
  onTestFinished(() => void client.end(true));
  const told: Told[] = [];
  // The listener is there before the subscription, so no message can slip through between the two.
  client.on('message', (_topic, message) => told.push(JSON.parse(message.toString())));
  await client.subscribeAsync('$TV/status');
  return told;
};

const run = async (command: string, args: readonly string[]): Promise<string> => {
  // latin1 keeps each byte as one character, which lets a picture or PDF pass unharmed. 2 ** 26
  // allows 64 MiB of output, and a command that fails rejects.
  const { stdout } = await promisify(execFile)(command, args, { encoding: 'latin1', maxBuffer: 2 ** 26 });
  return stdout;
};

export const freePort = async (): Promise<number> => {
  // Port 0 lets the system choose. The number must be read before closing, as address() gives null
  // afterwards, and closing is awaited so that the program can take the port.
  const server = createServer();
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  const { port } = server.address() as AddressInfo;
  await new Promise((done) => server.close(done));
  return port;
};
