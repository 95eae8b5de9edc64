/*
 * Drives Form View as scanners and hurried people do, and judges it by what was printed. Each test
 * puts a design into the app's data folder, drops it on the home window, opens the form, sends
 * keys and clicks, and compares the printed labels with the input, in order. Several tests slow
 * the processor down, so that typing runs ahead of the app. Labels are read back from the PDFs, or
 * from the bytes sent to a simulated USB printer.
 */
import { copyFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readEpl } from '../src/drivers/testing/readers/epl';
import { DataSourceRecord } from '../src/model/records';
import { text, writeDesign } from './designs';
import { startTavrel, until } from './helper';
import { printedPdfs, readBarcodesOf, textsOf } from './printed';
import { weigh } from './scales';
import { argox, simulatedUsb, withoutPaper } from './usb';

const badge = join(import.meta.dirname, '../examples/Badge.tqc');

test('A scanner fills a field and presses Enter as fast as it can: each code prints once', async () => {
  const usb = simulatedUsb(argox);
  const app = await startTavrel({ env: usb.env });
  const path = join(app.data, 'badge.tqc');
  copyFileSync(badge, path);
  await (await app.home()).drop('Tavrel', [path]);
  const design = await app.design('badge');
  await design.click('[aria-label=Printer]');
  await design.click('Argox CP-3140');
  await design.showTab('Data');
  await design.click('Data');
  await design.click('Form');
  await design.see('[aria-label="Print Copy"]');

  await design.click('[aria-label=EMAIL]');
  const codes = Array.from({ length: 50 }, (_, i) => `ann${i}@example.com`);
  for (const [i, code] of codes.entries()) {
    // Some save, or click there once more, and still mean the next code.
    if (i === 1) {
      await design.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Control', modifiers: 2 });
      await design.key('Ctrl+S');
      await design.click('[aria-label=EMAIL]');
    }
    // The whole code arrives as one insertion, and Enter follows without waiting for the label
    // before it.
    await design.send('Input.insertText', { text: code });
    await design.key('Enter');
  }
  const labels: string[] = [];
  // Takes what the printer has received since the last call and tells whether at least one label
  // was among it. Several may arrive at once, hence the comparison of counts.
  const anotherLabel = async () => {
    const known = labels.length;
    for (const { bytes } of usb.takeTransfers('A1')) {
      // A transfer without this graphic command holds no picture to read.
      if (!bytes.includes('GW0,0,')) continue;
      const { width, dots } = readEpl(bytes);
      // The barcode reader gets four bytes a pixel. All start as opaque white, and a dot blackens
      // the three colours but not the opacity: dot 2 clears bytes 8 to 10 and leaves byte 11 at
      // 255.
      const pixels = new Uint8Array(dots.length * 4).fill(255);
      for (const [i, dot] of dots.entries()) if (dot) pixels.fill(0, i * 4, i * 4 + 3);
      const [code] = await readBarcodesOf(pixels, width, dots.length / width);
      // A label that can't be read still takes its place in the list, so the comparison shows
      // which one failed.
      labels.push(code?.text.replace('mailto:', '') ?? 'unreadable');
    }
    return labels.length > known;
  };
  // Each round waits for progress only, not for all 50 labels at once.
  while (labels.length < codes.length)
    await until(anotherLabel, 'Labels are missing', () => labels.join(' '));
  // The order counts too: a label printed twice would push the later ones out of place.
  expect(labels).toEqual(codes);
});

test('Visitors are typed one after another, while the form prints and empties itself', async () => {
  const app = await startTavrel();
  const path = join(app.data, 'visitor.tqc');
  writeDesign(path, [text('{COMPANY} {NAME}', -560, 0)], { fullSVG: true }, {});
  await (await app.home()).drop('Tavrel', [path]);
  const design = await app.design('visitor', 'Data');
  await design.click('Data');
  await design.click('Form');
  const { x, y } = await design.see('[aria-label="Print Copy"]');
  // Moving the pointer there without a click brings up the options that are clicked next.
  await design.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x, y });
  await design.click('Clear values on print');
  await design.click('only on last variable');
  await design.see('Enter in the last field prints');
  // The popup closes behind the pointer.
  await design.clickAt(300, 400);

  await design.click('[aria-label=COMPANY]');
  await design.send('Emulation.setCPUThrottlingRate', { rate: 6 });
  // Some have no company.
  const visitors = Array.from({ length: 12 }, (_, i) => [i % 3 === 1 ? '' : 'Acme', `Ann${i >> 1}`]);
  // Neighbours may be equal: visitors 2 and 3 are both "Acme Ann1", as 2 >> 1 and 3 >> 1 are 1. A
  // label that was dropped as a repetition would be missed.
  for (const visitor of visitors)
    for (const [i, value] of visitor.entries()) {
      // Without a company nothing is inserted, but Tab still has to move on to the name.
      if (value) await design.send('Input.insertText', { text: value });
      // Index 0 is the company, which Tab leaves; index 1 is the name, where Enter prints.
      await design.key(i ? 'Enter' : 'Tab');
    }
  const pdfs = await printedPdfs(app, visitors.length);
  // An empty company leaves a space before the name, which is trimmed: " Ann0" is expected as
  // "Ann0".
  expect(pdfs.flatMap(textsOf)).toEqual(visitors.map((visitor) => visitor.join(' ').trim()));
  const left = () =>
    design.evaluate(() =>
      ['COMPANY', 'NAME'].map(
        (name) => document.querySelector<HTMLTextAreaElement>(`[aria-label=${name}]`)?.value,
      ),
    );
  await expect.poll(left).toEqual(['', '']);

  // What was cleared comes back, and nothing that nobody typed.
  await design.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  await design.fill('COMPANY', 'Acme');
  // Values that follow each other within a tenth of a second, as no person types them, are one step.
  await new Promise((resolve) => setTimeout(resolve, 300));
  await design.fill('NAME', 'Ann');
  await design.click('[aria-label="Clear Form"]');
  await expect.poll(left).toEqual(['', '']);
  // Each walk is a key and the values of COMPANY and NAME after it. Clearing is one step, so the
  // first undo brings both back; the last one takes away the name alone, as it was filled in later
  // than the company.
  const walks = [
    ['Ctrl+Z', 'Acme', 'Ann'],
    ['Ctrl+Y', '', ''],
    ['Ctrl+Z', 'Acme', 'Ann'],
    ['Ctrl+Z', 'Acme', ''],
  ];
  for (const [key, ...values] of walks) {
    await design.press(key!);
    await expect.poll(left, { message: key }).toEqual(values);
  }
});

test('A label tells what lay on the scale when it was asked for, however slow the computer', async () => {
  const app = await startTavrel();
  const path = join(app.data, 'cheese.tqc');
  writeDesign(path, [text('{PRODUCT}', 0, -100)], { fullSVG: true }, {});
  await (await app.home()).drop('Tavrel', [path]);
  const design = await app.design('cheese', 'Data');
  await weigh(design, 0);
  await design.click('Use Counter 2');
  await design.click('Data');
  await design.click('Form');
  await design.click('[aria-label=PRODUCT]');
  await design.send('Emulation.setCPUThrottlingRate', { rate: 6 });
  const cheeses = [1, 2, 3, 4, 5];
  // The scale is emptied right after Enter. A label that read it late would find nothing on it, so
  // cheese 3 has to say both "3.00 kg" and "Brie 3".
  for (const cheese of cheeses) {
    await weigh(design, cheese);
    await design.send('Input.insertText', { text: `Brie ${cheese}` });
    await design.key('Enter');
    await weigh(design, 0);
  }
  const pdfs = await printedPdfs(app, cheeses.length);
  expect(pdfs.flatMap(textsOf)).toEqual(cheeses.map((cheese) => `Weight: ${cheese}.00 kg Brie ${cheese}`));
});

test('Each code that is scanned into the search of rows prints its row, however slow the computer', async () => {
  const app = await startTavrel();
  const path = join(app.data, 'samples.tqc');
  const data = Array.from({ length: 500 }, (_, i) => ({ SAMPLE: `S${1000 + i}`, TUBE: `T${i}` }));
  const dataSource = DataSourceRecord({ resource: 'filename', config: { path: 'samples.csv' } });
  const rows = { header: ['SAMPLE', 'TUBE'], data, selectedRow: 0, dataSource };
  writeDesign(path, [text('{SAMPLE} {TUBE} {TV:$ROW}', 0, 0)], { fullSVG: true }, rows);
  await (await app.home()).drop('Tavrel', [path]);
  const design = await app.design('samples', 'Data');
  await design.click('Data');
  await design.click('Form');
  await design.see('[aria-label=SAMPLE]');
  await design.send('Emulation.setCPUThrottlingRate', { rate: 8 });
  // Rows 37, 74 and so on up to 370, far enough apart that a neighbouring row would be noticed.
  const scanned = Array.from({ length: 10 }, (_, i) => (i + 1) * 37);
  for (const row of scanned) {
    // Sent key by key, so the search changes with each character while the processor lags behind.
    for (const key of `S${1000 + row}`) await design.key(key);
    await design.key('Enter');
  }
  const pdfs = await printedPdfs(app, scanned.length);
  // Indexes begin at 0 and the printed row number at 1: index 37 gives "S1037 T37 38".
  expect(pdfs.flatMap(textsOf)).toEqual(scanned.map((row) => `S${1000 + row} T${row} ${row + 1}`));
});

test('A code that no barcode can hold is named until the user has seen it, and the next one prints', async () => {
  const app = await startTavrel();
  const path = join(app.data, 'product.tqc');
  copyFileSync(join(import.meta.dirname, '../examples/Product label.tqc'), path);
  await (await app.home()).drop('Tavrel', [path]);
  const design = await app.design('product', 'Data');
  await design.click('Data');
  await design.click('Form');
  // The first code has 11 digits, too few for an EAN-13; the second has all 13. It is entered
  // without closing the message about the first.
  for (const code of ['40063813339', '4006381333931']) {
    await design.fill('[aria-label=EAN]', code);
    await design.key('Enter');
  }
  // One label for two codes: the failed one leaves no PDF.
  expect(await printedPdfs(app)).toHaveLength(1);
  await design.see('"40063813339": Label 1 of 1: The barcode (EAN-13) can not be drawn');
  await design.click('Close');
  await design.seeNot('Not Printed');
  // Closing the message gives the focus back, so the next scan needs no click.
  await design.see('[aria-label=EAN]:focus');
});

test('Form View prints the patient that was meant, and asks where a search is not clear', async () => {
  const app = await startTavrel();
  const path = join(app.data, 'ward.tqc');
  const people = ['9778 Maria Garcia', '11001 Maria Garcia', '1002 Bo Miller', '1003 Anna Li'];
  // The number up to the first space becomes NO, the rest NAME. The people are chosen to be
  // confused: "77" lies within 9778, "1001" within 11001, and two share a name.
  const data = people.map((person) => ({ NO: person.split(' ')[0]!, NAME: person.replace(/^\d+ /, '') }));
  const dataSource = DataSourceRecord({ resource: 'filename', config: { path: 'ward.csv' } });
  writeDesign(
    path,
    [text('{NO} {NAME} {NOTE}', 0, 0)],
    { fullSVG: true },
    {
      header: ['NO', 'NAME'],
      data,
      selectedRow: 0,
      dataSource,
    },
  );
  await (await app.home()).drop('Tavrel', [path]);
  const design = await app.design('ward', 'Data');
  await design.click('Data');
  await design.click('Form');
  await design.see('[aria-label=NOTE]');
  const type = async (keys: string) => {
    for (const key of keys) await design.key(key);
  };
  for (const [search, reason] of [
    ['77', '"77" is a part of a longer number'],
    ['1001', '"1001" is a part of a longer number'],
    ['maria garcia', '2 rows have "maria garcia"'],
    ['4711', 'No row has "4711"'],
  ] as const) {
    // Each search is typed without clearing the one before, which was refused, so it also has to
    // replace it.
    await type(search);
    await design.key('Enter');
    await design.see(reason);
  }
  // The next scan begins anew.
  await type('1003');
  await design.key('Enter');
  // The number is the total so far. The four refused searches must have printed nothing, as the
  // list at the end begins with this label.
  await printedPdfs(app, 1);
  // Another value may stand in the list, too. A note stays for the next patient, unless values are cleared.
  await design.click('[aria-label=NOTE]');
  // In NOTE the same digits are plain text: row 1003 stays selected and "1002" is printed as its
  // note.
  await type('1002');
  await design.key('Enter');
  await printedPdfs(app, 2);
  await design.click('[aria-label=Row]');
  // A part of a name is enough, whatever its case: "mil" finds Bo Miller. The note is still
  // "1002".
  await type('mil');
  await design.key('Enter');
  await printedPdfs(app, 3);
  const { x, y } = await design.see('[aria-label="Print Copy"]');
  await design.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x, y });
  await design.click('Clear values on print');
  await design.clickAt(300, 400);
  await design.click('[aria-label=Row]');
  await type('anna');
  // A double click is to print one label. The next one in the list has no note, as the values were
  // cleared after this one.
  await design.click('[aria-label="Print Copy"]', { count: 2 });
  await printedPdfs(app, 4);
  // A search that was given up is forgotten.
  await design.click('[aria-label=Row]');
  // Leaving the field drops this search, so Enter in NOTE prints row 1003, which is still
  // selected.
  await type('4712');
  await design.click('[aria-label=NOTE]');
  await design.key('Enter');
  await printedPdfs(app, 5);
  await design.see('[aria-label=Row]:focus');
  await type('1001');
  await design.key('Enter');
  await design.see('is a part of a longer number');
  // The first Enter only explains the doubt; the second accepts the highlighted row, here 11001.
  await design.key('Enter');
  await printedPdfs(app, 6);
  // The one that is highlighted, though others have the same name.
  await type('maria garcia');
  await design.key('Enter');
  await design.see('Press Enter again for the highlighted one');
  await design.key('Enter');
  const pdfs = await printedPdfs(app, 7);
  expect(pdfs.map((pdf) => textsOf(pdf).join().trim())).toEqual([
    '1003 Anna Li',
    '1003 Anna Li 1002',
    '1002 Bo Miller 1002',
    '1003 Anna Li 1002',
    '1003 Anna Li',
    '11001 Maria Garcia',
    '9778 Maria Garcia',
  ]);
  await design.seeNot('is a part of a longer number');
}, 60_000);

test('A scanner goes on in the field where it is, also where a number has counted on', async () => {
  const app = await startTavrel();
  const path = join(app.data, 'tools.tqc');
  writeDesign(path, [text('{CALC:TAG} {SERIAL}', 0, 0)], { fullSVG: true }, {});
  await (await app.home()).drop('Tavrel', [path]);
  const design = await app.design('tools', 'Data');
  await design.click('Data');
  await design.click('Form');
  await design.see('[aria-label=SERIAL]:focus');
  // Types a code key by key into whatever has the focus, then waits until `labels` PDFs exist in
  // total, not that many more.
  const scan = async (code: string, labels: number) => {
    for (const key of code) await design.key(key);
    await design.key('Enter');
    return printedPdfs(app, labels);
  };
  await design.click('[aria-label=TAG]');
  await scan('TAG-20', 1);
  // Reads the focused element instead of a named field, which shows both where the next scan would
  // go and what is there.
  const typedIn = () => design.evaluate(() => (document.activeElement as HTMLTextAreaElement).value);
  await expect.poll(typedIn).toBe('TAG-21');
  // The code must replace the counted "TAG-21", not be added to it.
  await scan('TAG-40', 2);
  await design.click('[aria-label="Clear Form"]');
  // No field is clicked after clearing: the code has to land in SERIAL by itself, while TAG goes
  // on from 40 to 41.
  await scan('C02X1', 3);
  // What is clicked beside the field takes no code away.
  const { x, y } = await design.see('[aria-label="Print Copy"]');
  await design.send('Input.dispatchMouseEvent', { type: 'mouseMoved', x, y });
  await design.click('Clear values on print');
  // Scanned right after a click on an option, with no click back into the field.
  await scan('C02X2', 4);
  await design.clickAt(300, 400);
  const pdfs = await scan('C02X3', 5);
  expect(pdfs.map((pdf) => textsOf(pdf).join().trim())).toEqual([
    'TAG-20',
    'TAG-40',
    'TAG-41 C02X1',
    'TAG-42 C02X2',
    'TAG-43 C02X3',
  ]);
});

test('After a cancelled print the next value goes into the field where the last one was typed, and a missing printer is named there', async () => {
  // The print waits, and can be cancelled.
  const usb = simulatedUsb(withoutPaper);
  const app = await startTavrel({ env: usb.env });
  const path = join(app.data, 'visitor.tqc');
  writeDesign(path, [text('{COMPANY} {NAME}', -560, 0)], { fullSVG: true }, {});
  await (await app.home()).drop('Tavrel', [path]);
  const design = await app.design('visitor');
  await design.click('[aria-label=Printer]');
  await design.click('Argox CP-3140');
  await design.showTab('Data');
  await design.click('Data');
  await design.click('Form');
  const typed = () =>
    design.evaluate(() => document.querySelector<HTMLTextAreaElement>('[aria-label=NAME]')!.value);
  for (const [name, print] of [
    ['Ann', () => design.key('Enter')],
    ['Bo', () => design.click('[aria-label="Print Copy"]')],
    ['Cy', () => design.key('Enter')],
  ] as const) {
    // Only the first name gets a click. The later ones rely on the focus returning after the
    // cancelled print, whether Enter or the button started it.
    if (name === 'Ann') await design.click('[aria-label=NAME]');
    for (const key of name) await design.key(key);
    // Checked before printing, as a lost first key would leave "o" for "Bo", and a name that
    // wasn't replaced "AnnBo".
    expect(await typed()).toBe(name);
    await print();
    await design.click('Cancel');
    // The next name is typed only once the cancelling is over.
    await design.seeNot('Cancelling');
  }
  usb.unplug('A1');
  await design.see('Argox CP-3140 is not connected. Print Preview prints in its place.');
});
