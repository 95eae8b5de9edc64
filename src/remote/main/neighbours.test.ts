/*
 * Tests what happens when several users of one computer want the same ports. The first test makes
 * a server wait for a taken port, with faked timers in place of real waiting. The second plays
 * other accounts by running command line clients under their user ids, and follows how a greeting
 * from one account changes the answers it gets, over HTTP and MQTT alike.
 */
import { execFile } from 'node:child_process';
import { type AddressInfo, createServer } from 'node:net';
import { userInfo } from 'node:os';
import { promisify } from 'node:util';
import { expect, onTestFinished, test, vi } from 'vitest';
import { HTTPServer } from './httpServer';
import { MQTTServer } from './mqttServer';
import { greetNeighbour, NeighbourPath } from './neighbours';

class Started extends HTTPServer {
  get address(): AddressInfo {
    return this.server.address() as AddressInfo;
  }
}

class Broker extends MQTTServer {
  get address(): AddressInfo {
    return this.server.address() as AddressInfo;
  }
}

const silence = () => {
  for (const level of ['info', 'warn', 'error'] as const)
    vi.spyOn(console, level).mockImplementation(() => {});
};

test('A server whose port is taken waits for it, and forgets it when it is switched off', async () => {
  silence();
  // Only the timers are faked. The sockets are real, so each attempt still has to be awaited after
  // the clock is moved.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const other = createServer();
  await new Promise<void>((done) => other.listen(0, done));
  const server = new Started((other.address() as AddressInfo).port);
  onTestFinished(() => server.stop());
  const heard: [boolean, string?][] = [];
  // Has to be called before the step that causes the report: it notes the present count at once
  // and waits for a higher one.
  const next = async () => {
    const { length } = heard;
    await expect.poll(() => heard.length, { interval: 1 }).toBeGreaterThan(length);
  };
  server.onListening = (listening, error) => heard.push([listening, (error as NodeJS.ErrnoException)?.code]);
  const first = next();
  server.start();
  await first;
  const second = next();
  vi.advanceTimersByTime(5000);
  await second;
  // The port has to be free before the clock moves on, or the third attempt would fail like the
  // first two.
  await new Promise((done) => other.close(done));
  const third = next();
  vi.advanceTimersByTime(5000);
  await third;
  expect(heard).toEqual([
    [false, 'EADDRINUSE'],
    [false, 'EADDRINUSE'],
    [true, undefined],
  ]);
});

// Only Linux tells whose connection it is, and only root may start programs as another user.
test.skipIf(process.platform !== 'linux' || process.getuid?.() !== 0)(
  'What is asked for by a user who has a program of his own prints nothing here',
  async () => {
    silence();
    const server = new Started(0);
    onTestFinished(() => server.stop());
    server.onCommand = async () => ({});
    server.start();
    await vi.waitFor(() => expect(server.listening).toBe(true));
    const { port } = server.address;
    // The server knows the account by the connection alone, so the request has to come from a
    // process of that user.
    const ask = async (uid: number, path: string) => {
      const { stdout } = await promisify(execFile)(
        'curl',
        ['-sS', '-X', 'POST', `http://localhost:${port}${path}`],
        { uid },
      );
      return JSON.parse(stdout);
    };
    const print = '/api/v1/print?design=hello&rows=1';
    // A web shop prints here, too.
    expect(await ask(4711, print)).toEqual({ success: true });
    // The greeting notes account 4711. From here on its commands are refused, while 4712, which
    // never greeted, still prints.
    expect(await ask(4711, NeighbourPath)).toEqual({ user: userInfo().username });
    expect(await ask(4711, print)).toEqual({ error: expect.stringContaining('nothing was printed') });
    expect(await ask(4712, print)).toEqual({ success: true });
    // This greeting comes from the server's own account, which is never noted as a neighbour.
    // Therefore account 0 can still print below.
    expect(await greetNeighbour(port)).toBe(userInfo().username);
    expect(await ask(0, print)).toEqual({ success: true });

    // The noted accounts belong to the module, not to one server: the broker refuses 4711 although
    // that one greeted only over HTTP.
    const broker = new Broker(0);
    onTestFinished(() => broker.stop());
    broker.start();
    await vi.waitFor(() => expect(broker.listening).toBe(true));
    const message = ['-p', String(broker.address.port), '-t', '$TV/print', '-m', '{}'];
    const publish = (uid: number) => promisify(execFile)('mosquitto_pub', message, { uid });
    await publish(4712);
    await expect(publish(4711)).rejects.toThrow(/not authori[sz]ed/i);
  },
);
