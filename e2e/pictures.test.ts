/*
 * Checks that pictures of several formats and sources reach the canvas and the printed label, and
 * that slow ones hold up neither saving nor cancelling. The first tests write four pictures beside
 * a design and look for their colours on the canvas. The logo test prints one label by five roads
 * and compares the dots. The last two use holdFiles to make opening a file wait, and need Linux
 * for it.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { basename, dirname, join } from 'node:path';
import { PNG } from 'pngjs';
import { encodeImage } from 'utif2';
import { expect, onTestFinished, test } from 'vitest';
import { namedPicture, text, writeDesign } from './designs';
import { startTavrel, Tavrel, type TestWindow, testFolder, until } from './helper';
import { differingDots, pagesOf, printedPdfs } from './printed';
import { startServers } from './servers';

/**
 * One page of 24 by 24 points, filled with pure blue, so that its colour on the canvas is exactly
 * 0,0,255.
 */
const pdf = `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1/MediaBox[0 0 24 24]>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/Contents 4 0 R>>endobj
4 0 obj<</Length 28>>stream
0 0 1 rg 0 0 24 24 re f     
endstream endobj
trailer<</Root 1 0 R>>`;

const svg =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100"><rect width="100" height="100" fill="red"/></svg>';

/**
 * 10,000 opaque pixels of four bytes each, which make a picture of 100 by 100.
 */
const green = new Uint8Array(Array(10_000).fill([0, 255, 0, 255]).flat());

/** Files that lie beside the design; one is missing. */
const pictures: Readonly<Record<string, string | Uint8Array | null>> = {
  'red.svg': svg,
  'blue.pdf': pdf,
  'green.tiff': new Uint8Array(encodeImage(green, 100, 100)),
  'missing.png': null,
};

/** Writes a design that shows them all, and them beside it. */
const writePictures = (path: string): void => {
  const names = Object.keys(pictures);
  writeDesign(
    path,
    names.map((name, i) => namedPicture(name, -300 + i * 200, 0)),
  );
  for (const [name, content] of Object.entries(pictures))
    if (content) writeFileSync(join(dirname(path), name), content);
};

/** Every colour is on the label: of the missing picture there must be no trace. */
const expectAllOf = async (design: TestWindow): Promise<void> => {
  const colors = () =>
    design.evaluate(() => {
      const canvas = document.querySelector<HTMLCanvasElement>('#canvas-id-user')!;
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
      const found = new Set<string>();
      // Counts only fully opaque pixels, so the empty canvas and soft edges add no colours. Each
      // is noted as text, such as "255,0,0" for red.
      for (let at = 0; at < data.length; at += 4)
        if (data[at + 3] === 255) found.add(data.slice(at, at + 3).join());
      return [...found].sort();
    });
  // Pictures load in their own time, hence the polling. The list must match exactly, so a
  // placeholder in any other opaque colour fails as well.
  await expect.poll(colors, { timeout: 10_000 }).toEqual(['0,0,255', '0,255,0', '255,0,0']);
};

test('Pictures of every kind show from beside the design', async () => {
  const folder = testFolder();
  writePictures(join(folder, 'design.tqc'));
  const app = await startTavrel({ args: [join(folder, 'design.tqc')] });
  await expectAllOf(await app.design());
});

test('A template, what is saved of it elsewhere, and its duplicate show the pictures beside the template', async () => {
  const folder = testFolder();
  const template = join(folder, 'design.tqt');
  writePictures(template);
  const app = await startTavrel({ args: [template] });
  const design = await app.design();
  await expectAllOf(design);
  const saved = join(folder, 'further/Saved.tqc');
  mkdirSync(dirname(saved));
  await design.press('Ctrl+S');
  await design.fill('Name', saved);
  await design.press('Enter');
  await until(async () => existsSync(saved), 'Not saved');
  // The pictures stay beside the template, and the path is relative to the saved file: from the
  // folder "further", ".." leads back to them. The later start reads this from the file alone.
  expect(JSON.parse(readFileSync(saved, 'utf8')).pictureFolders).toEqual(['..']);
  await design.press('Ctrl+Shift+S');
  await expectAllOf(await app.design('Untitled'));
  await app.stop();
  const again = await startTavrel({ args: [saved] });
  await expectAllOf(await again.design('Saved'));
});

test('Logos whose source stands in the design print the same for whoever asks', async () => {
  const { app, data, get } = await startServers({ designs: { Logos: 'Badge' } });
  const [path, batch] = [join(data, 'Logos.tqc'), join(data, 'orders')];
  const png = PNG.sync.write(Object.assign(new PNG({ width: 100, height: 100 }), { data: green }));
  // Port 0 lets the system pick a free one, which is known only after "listening". Every request
  // gets the same picture.
  const web = createServer((_, response) => response.end(png)).listen(0, '127.0.0.1');
  onTestFinished(() => void web.close());
  await once(web, 'listening');
  writeFileSync(join(data, 'logo.png'), png);
  mkdirSync(batch);
  const { port } = web.address() as AddressInfo;
  const sources = [
    'logo.png',
    `http://127.0.0.1:${port}/logo`,
    svg,
    `data:image/png;base64,${png.toString('base64')}`,
  ];
  writeDesign(
    path,
    [text('{CITY}', 0, 200), ...sources.map((source, i) => namedPicture(source, i * 200 - 300, 0))],
    {},
    { header: ['CITY'], data: [{ CITY: 'Ulm' }], selectedRow: 0, batchPath: batch },
  );

  const home = await app.home();
  await home.drop('Tavrel', [path]);
  const design = await app.design('Logos');
  await design.click('Allow');
  await design.fill('Data Rows', 'ALL');
  await design.press('Ctrl+P');
  await printedPdfs(app, 1);
  await new Tavrel({ data, args: ['tavrel://print?file=Logos.tqc&rows=1'] }).ended;
  await printedPdfs(app, 2);
  // The header says City where the design has CITY; the label must still show Ulm, as its dots are
  // compared with the others.
  writeFileSync(join(batch, 'order.csv'), 'City\nUlm\n');
  const pdfs = await printedPdfs(app, 3);
  for (const [field, value] of [
    ['variables', "CITY:'Ulm'"],
    ['rows', '1'],
  ] as const) {
    const answer = await get('pdf', { design: 'Logos', [field]: value });
    const pdf = join(data, `${field}.pdf`);
    writeFileSync(pdf, Buffer.from(await answer.arrayBuffer()));
    pdfs.push(pdf);
  }

  const [byHand, ...others] = pdfs.map((pdf) => pagesOf(pdf, 300)[0]!);
  const { data: dots, width, height } = byHand!;
  // Looks at the centre of each picture, in the middle row at -300, -100, 100 and 300 dots from
  // the middle, the same offsets as in the design. Without this check, five labels that all lack
  // their logos would count as equal.
  expect(sources.map((_, i) => dots[(height / 2) * width + width / 2 + i * 200 - 300])).toEqual([1, 1, 1, 1]);
  expect(others.map((label) => differingDots(label, byHand!))).toEqual([0, 0, 0, 0]);
});

/** Whoever opens these files waits, as for a share that doesn't answer. */
const holdFiles = async (paths: readonly string[]): Promise<() => void> => {
  // Opens every file and takes a lease on it. The IO signal is ignored because it would end the
  // holder as soon as somebody else opens a file, and $| sends "held" at once instead of keeping
  // it in a buffer.
  const lease = 'open($f[$_], "+<", $ARGV[$_]) && fcntl($f[$_], 1024, 1) || die $! for 0..$#ARGV;';
  const holder = spawn('perl', [
    '-e',
    `$SIG{IO} = "IGNORE"; $| = 1; ${lease} print "held"; sleep 40`,
    ...paths,
  ]);
  const release = () => void holder.kill();
  onTestFinished(release);
  // Only now are all files held; whoever opened one earlier would not have to wait.
  await once(holder.stdout, 'data');
  return release;
};

test.skipIf(process.platform !== 'linux')('Pictures that never answer hold up no save', async () => {
  const folder = testFolder();
  const [own, other] = ['Own', 'Other'].map((name) => join(folder, `${name}.tqc`));
  // Five files that hang are more than the four threads Node gives to file work by default, so a
  // save that needs one of those threads could be stuck behind them.
  const held = Array.from({ length: 5 }, (_, i) => join(folder, `${i}.png`));
  for (const path of held) writeFileSync(path, 'never read');
  writeDesign(own!, [text('Mine', 0, 0)]);
  writeDesign(other!, [text('Theirs', 0, 0), ...held.map((path, i) => namedPicture(path, i * 50, 0))]);
  await holdFiles(held);
  const app = await startTavrel({ args: [own!, other!] });
  for (const path of [own!, other!]) {
    const design = await app.design(basename(path));
    await design.seeNot('Loading...');
    await design.fill('Copies', '7');
    await design.press('Ctrl+S');
    const began = Date.now();
    await until(async () => readFileSync(path, 'utf8').includes('"PRINTER_COPIES":7'), 'Not saved');
    expect(Date.now() - began).toBeLessThan(1000);
  }
});

test.skipIf(process.platform !== 'linux')(
  'Whoever prints while a logo is slow to come reads for which file the label waits, and may cancel',
  async () => {
    const folder = testFolder();
    const path = join(folder, 'design.tqc');
    writePictures(path);
    const app = await startTavrel({ args: [path] });
    const design = await app.design();
    await expectAllOf(design);
    await design.showTab('Print');
    const logo = join(folder, 'red.svg');
    // The comment changes the file but not the picture. It has to be written before holdFiles,
    // since opening the file for writing would wait too.
    writeFileSync(logo, `${svg}<!-- changed -->`);
    const release = await holdFiles([logo]);
    await design.press('Ctrl+P');
    await design.see('Waiting for Pictures');
    await design.see('red.svg');
    await design.click('Cancel');
    await design.press('Ctrl+P');
    await design.see('Waiting for Pictures');
    expect(app.log('main.log')).not.toContain('mock saved PDF');
    release();
    await design.seeNot('Waiting for Pictures');
    // Two prints were started and one was cancelled, so exactly one PDF may come once the file is
    // free.
    expect(await printedPdfs(app)).toHaveLength(1);
  },
);
