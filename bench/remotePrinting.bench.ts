/*
 * Starts the program with HTTP printing switched on and an example design pinned, then measures
 * how fast it answers with pictures, for one client and for eight at once. The settings are
 * written before the program starts, and a first picture is fetched unmeasured.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { Tavrel } from '../e2e/tavrel';
import { wait } from '../src/lib/promises';

// How quickly other programs get the picture of a small label over HTTP.

const PORT = 11181;
const REQUESTS = 400;

const data = mkdtempSync(join(tmpdir(), 'tavrel-bench-'));
const hello = resolve(import.meta.dirname, '../examples/hello.tqc');
writeFileSync(join(data, 'Settings'), JSON.stringify({ httpEnabled: true, pinnedDocs: [hello] }));
const app = new Tavrel({ data, env: { TAVREL_HTTP_PORT: String(PORT) } });

const picture = async (): Promise<number> => {
  const begun = performance.now();
  const response = await fetch(`http://127.0.0.1:${PORT}/api/v1/print?design=hello&rows=ALL`);
  const { byteLength } = await response.arrayBuffer();
  // A small body counts as a failure too, so that no short answer is timed as a picture.
  if (response.status !== 200 || byteLength < 1000) throw new Error(`No picture: ${response.status}`);
  return performance.now() - begun;
};

const firstPicture = async (): Promise<void> => {
  for (let attempt = 0; ; attempt++) {
    try {
      await picture();
      return;
    } catch (error) {
      // Gives up at the 51st failure, after waits of 10 seconds in all.
      if (attempt === 50) throw error;
      await wait(200);
    }
  }
};

const measure = async (clients: number): Promise<void> => {
  const times: number[] = [];
  const begun = performance.now();
  const client = async () => {
    // Each client waits for its answer before asking again: eight send 50 requests each, never
    // more than eight at once.
    for (let request = 0; request < REQUESTS / clients; request++) times.push(await picture());
  };
  await Promise.all(Array.from({ length: clients }, client));
  const perSecond = (times.length / (performance.now() - begun)) * 1000;
  times.sort((a, b) => a - b);
  // Of 400 sorted times these are the ones at index 200 and 396.
  const [median, slowest] = [0.5, 0.99].map((part) => times[Math.floor(times.length * part)]!.toFixed(0));
  const who = clients === 1 ? 'one client' : `${clients} clients at once`;
  console.log(
    `Pictures of a small label over HTTP, ${who}: ${perSecond.toFixed(0)} a second, ` +
      `median ${median} ms, 99th percentile ${slowest} ms`,
  );
};

try {
  await app.started;
  await firstPicture();
  await measure(1);
  await measure(8);
} finally {
  await app.stop();
  rmSync(data, { recursive: true, force: true, maxRetries: 5 });
}
