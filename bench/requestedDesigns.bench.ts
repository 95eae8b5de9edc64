/*
 * Copies one example label into a temporary data folder under twenty names, starts the program
 * with HTTP enabled and all copies pinned, and times requests for one picture. On Linux it also
 * reports how much memory the copies take above rest, at once and a minute later. The resting
 * value has to be read before the first picture is drawn.
 */
import { copyFileSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { Tavrel, until } from '../e2e/tavrel';
import { wait } from '../src/lib/promises';
import { figure } from './figures';
import { memoryOf, processTree } from './processes';

// Designs that other programs ask for over HTTP: how quickly one answers, and what many of them hold.

const PORT = 11182;
const DESIGNS = 20;

const data = mkdtempSync(join(tmpdir(), 'tavrel-bench-'));
const example = resolve(import.meta.dirname, '../examples/Shipping label.tqc');
/**
 * Index 7 gives "Shipping 7.tqc", which a request names as Shipping%207.
 */
const designs = Array.from({ length: DESIGNS }, (_, index) => join(data, `Shipping ${index}.tqc`));
for (const path of designs) copyFileSync(example, path);
writeFileSync(join(data, 'Settings'), JSON.stringify({ httpEnabled: true, pinnedDocs: designs }));
const app = new Tavrel({ data, env: { TAVREL_HTTP_PORT: String(PORT) } });

const picture = async (index: number): Promise<number> => {
  const begun = performance.now();
  const response = await fetch(
    `http://127.0.0.1:${PORT}/api/v1/print?design=Shipping%20${index}&variables=%7BNAME:%27Ann%27%7D`,
  );
  // Reading the whole body keeps the transfer inside the measured time.
  const { byteLength } = await response.arrayBuffer();
  if (response.status !== 200 || byteLength < 1000) throw new Error(`No picture: ${response.status}`);
  return performance.now() - begun;
};

const memory = async () => memoryOf(processTree(app.process.pid!));

try {
  await app.started;
  await until(() => fetch(`http://127.0.0.1:${PORT}/`).catch(() => null), 'Nothing answers');
  await wait(5000);
  const atRest = await memory();
  // A failed request becomes 0, which counts as not ready, so the timing starts after a first
  // success.
  await until(() => picture(0).catch(() => 0), 'No picture');
  await figure('Picture of "Shipping label" over HTTP', 'ms', () => picture(0), 101);
  for (let index = 0; index < DESIGNS; index++) await picture(index);
  if (process.platform === 'linux') {
    await figure(`${DESIGNS} designs asked for, above rest`, 'MB', async () => (await memory()) - atRest, 1);
    await wait(60_000);
    await figure('A minute later, above rest', 'MB', async () => (await memory()) - atRest, 1);
  }
} finally {
  // The program has to end before its data folder is deleted.
  await app.stop();
  rmSync(data, { recursive: true, force: true, maxRetries: 5 });
}
