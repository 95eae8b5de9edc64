/*
 * Drives the program through the addresses that its Integrate popup copies and through a folder of
 * batch files, and judges the PDF documents that come out. The first test edits a saved design so
 * that a value holds characters a shell would act on, then sends the copied addresses by shell,
 * MQTT and HTTP and compares the pages with each other and with the window. The second checks
 * which files of the chosen folder print. Order matters: the design is edited before it is opened,
 * and one file lies in the folder before that is chosen.
 */
import { execFile } from 'node:child_process';
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { delimiter, join, resolve } from 'node:path';
import { promisify } from 'node:util';
import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import { testFonts } from '../scripts/testFonts.mjs';
import { wait } from '../src/lib/promises';
import type { Values } from '../src/lib/values';
import { startTavrel, testFolder, until } from './helper';
import { answeredLabel, dotsOf, labelOnScreen, pagesOf, printedPdfs, strayDots } from './printed';
import { startServers } from './servers';

const run = promisify(execFile);

/**
 * The open command below runs the built program, so dist has to be there before the test starts.
 */
const program = resolve(import.meta.dirname, '../dist/main/main.js');

/** What a program that pastes the addresses must never run, and would lose from them. */
const value = `O'Brien & "Söhne" $(touch RAN) \`touch RAN\` %PATH% 😀 \\n\n; touch RAN`;

/** A folder with commands of the system that open links with this program. */
const systemCommands = (): string => {
  const folder = testFolder();
  // The quotes around $1 pass the address on as one word, and exec makes the program's exit status
  // that of open.
  const script = `#!/bin/sh\nexec "${process.execPath}" "${program}" --headless "$1"\n`;
  writeFileSync(join(folder, 'open'), script, { mode: 0o755 });
  return folder;
};

test('Every address of the popup prints the label that the window shows, whatever its values hold', async () => {
  const { app, data, publish } = await startServers({
    designs: { 'R&D (2)': 'Shipping label' },
    // A face in colours may differ by a dot.
    env: testFonts(),
  });
  const path = join(data, 'R&D (2).tqc');
  const saved = JSON.parse(readFileSync(path, 'utf8'));
  // Both lists get the value, so that neither still holds the old one.
  for (const list of [saved.canvasRecord.variables, saved.canvasRecord.variablesCached])
    list.find(({ name }: { name: string }) => name === 'CITY').value = value;
  // So long a city would make it grow below the band.
  const code = saved.canvasRecord.objects.find(({ config }: { config: Values }) => config.desc === 'QR Code');
  code.config.text = '{TRACKING};{ROUTE}';
  writeFileSync(path, JSON.stringify(saved));
  const home = await app.home();
  await home.click('R&D (2)');
  await home.click('Open');
  const window = await app.design('R&D', 'Data');
  await window.click('Integrate');
  const copied = async (title: string): Promise<string> => {
    await window.click(title);
    return window.evaluate(() => navigator.clipboard.readText());
  };
  const mqtt = await copied('MQTT URL');
  const [get, post] = [await copied('HTTP GET URL'), await copied('HTTP POST URL')];
  const browser = await copied('Browser URL');
  await copied('Command URL');
  // This line is taken as the popup displays it, not from the clipboard, since it is to be pasted
  // into a shell whole.
  const shellLine = await window.evaluate(
    () =>
      [...document.querySelectorAll('aside div')].find((box) => /^open /.test(box.textContent))!.textContent,
  );
  await window.press('Escape');

  const commands = systemCommands();
  // With its folder first in PATH, open means the script from above and no command of the machine.
  const env = {
    ...process.env,
    HOME: data,
    TAVREL_DATA: data,
    PATH: [commands, process.env.PATH].join(delimiter),
  };
  // Commands run in the script's folder, so a value that broke out of its quotes would leave a
  // file RAN there, and the last check would find it.
  const shell = (line: string) => run('bash', ['-c', line], { env, cwd: commands });
  const batch = join(data, 'jobs.tqb');
  writeFileSync(batch, `${mqtt}\n`);
  await shell(shellLine);
  // Single quotes hold only while the address has none itself, so the apostrophe of O'Brien must
  // arrive encoded.
  await shell(`open '${browser}'`);
  await shell(`open '${batch}'`);
  await publish('$TV/url', mqtt);
  await shell(`curl -sS --fail-with-body -X POST '${post}'`);
  // Five orders: the shell line, the browser address, the batch file, MQTT and the POST. The GET
  // address is asked further down and answers with a PNG.
  const pdfs = await printedPdfs(app, 5);
  const screen = await labelOnScreen(window, 812, 1218);
  expect(strayDots(pagesOf(pdfs[0]!, 203)[0]!, screen)).toBe(0);
  const pages = pdfs.map((pdf) => pagesOf(pdf, 50));
  for (const page of pages) expect(page).toEqual(pages[0]);
  expect(pages[0]).toHaveLength(1);
  const answered = await answeredLabel(await fetch(get!));
  expect(strayDots(dotsOf(PNG.sync.write(answered)), screen)).toBe(0);
  expect(readdirSync(commands)).toEqual(['open']);
});

test('Files put into the folder chosen for batches print, until it is disabled', async () => {
  const app = await startTavrel({ args: [resolve(import.meta.dirname, '../examples/Address label.tqc')] });
  const folder = join(app.data, 'home/Documents/Orders');
  mkdirSync(folder);
  const columns = 'Name,Company,Street,City,State,Zip\n';
  const own = join(folder, 'own.csv');
  writeFileSync(own, `${columns}Own,,,,,\n`);
  const files = () => readdirSync(folder).filter((name) => !name.startsWith('.'));
  const window = await app.design('Address', 'Data');
  await window.click('Batch');
  await window.click('Choose Folder');
  await window.click('Orders');
  await window.click('Choose');
  // What lies in the folder when it is chosen is left alone, also when its owner works on.
  await window.see('It stays there, and nothing of it prints.');
  writeFileSync(own, `${columns}Own,,,,,\nMy own,,,,,\n`);
  // Time for a wrong print to show: own.csv has two rows now, so its document would come first and
  // have two pages instead of one.
  await wait(3000);
  writeFileSync(join(folder, 'one.csv'), `${columns}One,,,,,\n`);
  const [pdf] = await printedPdfs(app);
  expect(pagesOf(pdf!, 50)).toHaveLength(1);
  await until(async () => files().join() === 'own.csv', 'The printed file was not removed');
  await window.click('Batch');
  await window.click('Disable');
  await window.seeNot('Open...');
  writeFileSync(join(folder, 'two.csv'), 'Name\nThree\n');
  // Nothing can be waited for here, so a fixed time passes. A printed file would have been
  // removed, so two.csv must still be there.
  await wait(2000);
  expect(files()).toEqual(['own.csv', 'two.csv']);
});
