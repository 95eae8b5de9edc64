/*
 * Runs IPPClient against small HTTP servers on this computer, with the network browser replaced so
 * that a test decides what is announced. A test starts its servers, starts a client, announces the
 * servers' ports and waits until the client lists them. It then prints and compares what the
 * servers counted with what the client told.
 */
import { rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { FinishedDocument } from '../groups';
import type { DnsResponse } from './announcements';
import { IPPClient } from './ippClient';
import { KnownPrinters } from './knownPrinters';

for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});

/**
 * Vitest moves vi.mock above the imports, so what its factory uses has to be hoisted as well. The
 * browser constructed last takes over announce, and so a second client hears what is announced
 * after its start.
 */
const network = vi.hoisted(() => ({ announce: (_response: DnsResponse): void => {} }));
vi.mock('./browser', () => ({
  NetworkBrowser: class {
    constructor(_types: unknown, onResponse: typeof network.announce) {
      network.announce = onResponse;
    }
    async ask() {}
    end() {}
  },
}));

const PRINT_JOB = 2;
const path = join(tmpdir(), `ipp-client-${process.pid}`);

/** An answer with a status and, for a job, its state. */
const answer = (status: number, jobState?: number): Buffer => {
  // With a state, the job part has 10 + 9 = 19 bytes: group tag, value tag, two bytes of name
  // length, the 9 of the name, two of value length and four of value. The value thus begins at 6 +
  // 9 = 15.
  const state = 'job-state';
  const job = Buffer.alloc(jobState ? 10 + state.length : 0);
  if (jobState) {
    job.set([2, 0x23, 0, state.length, ...Buffer.from(state), 0, 4]);
    job.writeInt32BE(jobState, 6 + state.length);
  }
  // The attributes of the printer, none of which it tells.
  return Buffer.concat([
    Buffer.from([2, 0, status >> 8, status & 255, 0, 0, 0, 1, 1, 4]),
    job,
    Buffer.from([3]),
  ]);
};

/** Answers each print job in turn, the last answer for good. */
const startPrinter = async (...answers: Buffer[]) => {
  const printer = { jobs: 0, port: 0 };
  const server = createServer(async (request, response) => {
    const parts: Buffer[] = [];
    for await (const part of request) parts.push(part);
    const isJob = Buffer.concat(parts).readUInt16BE(2) === PRINT_JOB;
    // With three answers, jobs 1, 2 and 3 get indexes 0, 1 and 2, and later ones get 2 again.
    // Requests of other kinds succeed and are not counted.
    response.end(isJob ? answers[Math.min(printer.jobs++, answers.length - 1)] : answer(0));
  });
  // Port 0 lets the system choose a free port, which is known only once the server listens.
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done));
  onTestFinished(() => void server.close());
  printer.port = (server.address() as AddressInfo).port;
  return printer;
};

const announce = (name: string, port: number): void => {
  const service = `${name}._ipp._tcp.local`;
  network.announce({
    answers: [{ name: '_ipp._tcp.local', type: 'PTR', data: service }],
    additionals: [
      { name: service, type: 'SRV', data: { target: 'printer.local', port } },
      { name: 'printer.local', type: 'A', data: '127.0.0.1' },
    ],
  });
};

const start = (known?: KnownPrinters) => {
  const client = new IPPClient(known, 0);
  client.start();
  // The second test also stops its first client by hand, so stop must bear a second call.
  onTestFinished(() => client.stop());
  const ids = () => client.list().map(({ id }) => id);
  const print = (id: string, more: Partial<FinishedDocument> = {}) => {
    writeFileSync(path, 'PDF');
    // Prints of one test share the path and each registers a removal; force lets the later one
    // find no file.
    onTestFinished(() => rmSync(path, { force: true }));
    const signal = new AbortController().signal;
    return client.print(id, {
      path,
      copies: 1,
      width: 4,
      height: 6,
      isPortrait: true,
      config: {},
      signal,
      ...more,
    });
  };
  return { client, ids, print };
};

test('a busy printer is waited for, and the user reads it; a job that it ends at once has failed', async () => {
  // The first print uses up two answers, busy and then success, which is why two jobs are counted.
  // The second print gets the third answer, a success whose job state is 8, and must reject all
  // the same.
  const printer = await startPrinter(answer(0x0507), answer(0), answer(0, 8));
  const { ids, print } = start();
  announce('Lab', printer.port);
  await vi.waitFor(() => expect(ids()).toHaveLength(1));
  const onWait = vi.fn();
  await print(ids()[0]!, { onWait });
  expect([printer.jobs, onWait.mock.calls]).toEqual([2, [['Lab is busy'], [null]]]);
  await expect(print(ids()[0]!)).rejects.toThrow('Lab: The job was ended');
});

test('a printer keeps its id when the router gives it another address, also after a new start', async () => {
  const file = join(tmpdir(), `known-printers-${process.pid}`);
  onTestFinished(() => rmSync(file, { force: true }));
  // Both servers have the same IP address, so the port alone stands for the changed address.
  const [before, now] = [await startPrinter(answer(0)), await startPrinter(answer(0))];
  const first = start(new KnownPrinters(file));
  announce('Lab', before.port);
  await vi.waitFor(() => expect(first.ids()).toHaveLength(1));
  const [saved] = first.ids();
  first.client.stop();

  const { ids, print } = start(new KnownPrinters(file));
  announce('Lab', now.port);
  // Its old address is another printer's.
  announce('Office', before.port);
  await vi.waitFor(() => expect(ids()).toHaveLength(2));
  expect(ids()[0]).toBe(saved);
  await print(saved!);
  // A job sent to the remembered address would have been counted by the first server.
  expect([before.jobs, now.jobs]).toEqual([0, 1]);
});
