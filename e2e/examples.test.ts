/*
 * Takes commands out of the README by their opening words and runs them in one temporary data
 * folder, against one running app and on free ports in place of the documented ones. The steps
 * build on each other: the settings scripts run before the app starts, and the prints by curl, by
 * MQTT and by link have to add up to three saved PDFs at the end.
 */
import { exec } from 'node:child_process';
import { readFileSync, symlinkSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { expect, test } from 'vitest';
import { startTavrel, Tavrel, testFolder, until } from './helper';
import { barcodesOf } from './printed';
import { followStatus, freePort } from './servers';

const root = resolve(import.meta.dirname, '..');

test('Each command of the README runs as it stands, and prints what it says', async () => {
  const data = testFolder();
  for (const folder of ['examples', 'scripts']) symlinkSync(join(root, folder), join(data, folder));
  const [http, mqtt] = [String(await freePort()), String(await freePort())];
  const env = { TAVREL_HTTP_PORT: http, TAVREL_MQTT_PORT: mqtt };
  const run = async (command: string) => {
    // Only the ports are others: a program may run here.
    const own = command.replace(':11180/', `:${http}/`).replace('mosquitto_pub', `mosquitto_pub -p ${mqtt}`);
    const { stdout } = await promisify(exec)(own, {
      cwd: data,
      env: { ...process.env, TAVREL_DATA: data },
    });
    return stdout;
  };
  const readme = readFileSync(join(root, 'README.md'), 'utf8');
  // A line indented by four spaces fills the first group and a word in backticks the second. The
  // order of the README is kept, which matters below: its first curl command has to be the preview
  // and its second the print.
  const examples = [...readme.matchAll(/^ {4}(.+)|`([^`\n]+)`/gm)].map(([, line, word]) => (line ?? word)!);
  const beginning = (text: string) => examples.filter((example) => example.startsWith(text));

  const settings = beginning('node scripts/settings.mjs ');
  expect(settings).toHaveLength(4);
  for (const command of settings) await run(command.replace('FILE', '"examples/Shipping label.tqc"'));
  const [design] = beginning('npm start -- ').map((command) => /"(.*)"/.exec(command)![1]!);
  const app = await startTavrel({ data, env, args: [design!] });
  await app.design('Shipping label');
  const told = await followStatus(`mqtt://127.0.0.1:${mqtt}`);

  const [look, print] = beginning('curl ');
  await run(look!);
  const label = readFileSync(join(data, 'label.png'));
  // Bytes 16 to 19 of a PNG hold its width in pixels, so no decoder is needed here.
  expect(label.readUInt32BE(16)).toBe(812);
  // Nothing of the row that the design's window shows.
  expect(await barcodesOf(new Response(new Uint8Array(label)))).toEqual([';Boulder CO 80302;']);
  expect(JSON.parse(await run(print!))).toEqual({ success: true });
  await run(beginning('mosquitto_pub ')[0]!);
  await until(async () => told.some(({ requestRef }) => requestRef === 'order-7'), 'No MQTT message');
  const [link] = beginning('tavrel://print');
  expect(await new Tavrel({ data, args: [link!] }).ended).toBe(0);
  await until(async () => app.log('main.log').match(/mock saved PDF/g)?.length === 3, 'Not all printed');
});
