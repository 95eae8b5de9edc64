/*
 * Overwrites design files on disk while the app is using them, then reads the words of the
 * resulting PDFs to see which version was printed. Labels are asked for in three ways: by HTTP
 * request, by hand in the design's window and by files dropped into a batch folder. Each test
 * starts servers of its own and puts a version mark such as "Rev B" into the label's text, so one
 * string tells both the version and the data. The first test also follows a counter through all of
 * this, which shows numbers that are skipped or given twice.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { wait } from '../src/lib/promises';
import { text, writeDesign } from './designs';
import { printEnded, printedPdfs, textsOf } from './printed';
import { startServers } from './servers';

// A colleague saves a design on another computer while this one prints it, for others and by hand.

test('A colleague corrects a design: the next label says so, whatever was done in its window', async () => {
  const { app, data, get } = await startServers({ designs: { Muesli: 'hello' } });
  const path = join(data, 'Muesli.tqc');
  const design = JSON.parse(readFileSync(path, 'utf8'));
  const [text, barcode] = design.canvasRecord.objects;
  const config = { calc_operation: 'CALC_ADD', calc_user_value: '1' };
  const variables = [
    { name: 'SIZE', value: '1 kg', config: {} },
    { name: 'NO', kind: 'CALC', value: '0001', config },
  ];
  // Each later save writes the counter back as 0001, yet the expected numbers run on from label to
  // label: what was counted must outlive the colleague's file.
  Object.assign(design.canvasRecord, { variables, variablesCached: variables });
  design.labelConfig.fullSVG = true;
  // Small enough for all words of the test to stand above the barcode.
  Object.assign(design.canvasRecord.fabricRep.objects[0], { scaleX: 1, scaleY: 1 });
  const saveElsewhere = (words: string): void => {
    text.config.text = `${words} {SIZE} {CALC:NO}`;
    writeFileSync(path, JSON.stringify(design));
  };
  // Gives the label's words or, if the request fails, the error's text, so that both can be
  // compared alike.
  const request = async (): Promise<string> => {
    const response = await get('pdf', { design: 'Muesli', variables: "SIZE:'5 kg'" });
    if (!response.ok) return (await response.json()).error;
    // A name of its own for each answer, since eight requests run at once further down.
    const file = join(data, `${crypto.randomUUID()}.pdf`);
    writeFileSync(file, Buffer.from(await response.arrayBuffer()));
    return textsOf(file).join();
  };
  saveElsewhere('Milk');
  expect([await request(), await request()]).toEqual(['Milk 5 kg 0001', 'Milk 5 kg 0002']);

  // Its window was hidden until now.
  await (await app.home()).drop('Tavrel', [path]);
  const window = await app.design('Muesli');
  await window.click('Zoom In');
  // Set in the window only. The request that follows still gives one label, 0003, while printing
  // by hand gives two, 0012 and 0013.
  await window.fill('Copies', '2');
  saveElsewhere('Milk, nuts');
  expect(await request()).toBe('Milk, nuts 5 kg 0003');

  // A further object is no damage, however many ask at once.
  const copy = (object: object) => JSON.parse(JSON.stringify(object).replaceAll(barcode.id, 'another'));
  // The id is replaced in the object and in its drawn counterpart alike, so the two copies still
  // belong together and don't clash with the first barcode.
  const { objects, fabricRep } = design.canvasRecord;
  objects.push(copy(barcode));
  fabricRep.objects.push(copy(fabricRep.objects[1]));
  saveElsewhere('Milk, nuts, soy');
  const answers = await Promise.all(Array.from({ length: 8 }, request));
  const numbers = ['0004', '0005', '0006', '0007', '0008', '0009', '0010', '0011'];
  // Answers come in any order. Sorting them as text works because the numbers are padded to four
  // digits.
  expect(answers.sort()).toEqual(numbers.map((number) => `Milk, nuts, soy 5 kg ${number}`));

  saveElsewhere('Nuts, soy');
  const count = (await printedPdfs(app)).length;
  await printEnded(app);
  await window.click('Print');
  const byHand = (await printedPdfs(app, count + 1)).at(-1)!;
  expect(textsOf(byHand)).toEqual(['Nuts, soy 1 kg 0012', 'Nuts, soy 1 kg 0013']);
  await window.see('This design was changed on another computer');

  // Cut off in the middle, the file is no longer valid JSON, as if a save had been caught halfway.
  writeFileSync(path, JSON.stringify(design).slice(0, 3000));
  expect(await request()).toBe(
    "Muesli.tqc was changed on another computer or by another program, and can't be read now.",
  );
  saveElsewhere('Soy');
  // Follows 0013, so the request that failed has used up no number.
  expect(await request()).toBe('Soy 5 kg 0014');

  // Whoever comes back to the window must not go on beside it.
  await window.showTab('Design');
  await window.evaluate(() => void dispatchEvent(new Event('focus')));
  await window.see('Soy {SIZE} {CALC:NO}');
});

test('Orders in the batch folder and single rows print as the colleague has left the design', async () => {
  const { app, data, get } = await startServers({ designs: { Unit: 'hello' } });
  const batch = join(data, 'orders');
  mkdirSync(batch);
  const rows = ['A', 'B', 'C', 'D'].map((ITEM, row) => ({ ITEM, SERIAL: `S${row + 1}` }));
  const dataImport = { header: ['ITEM', 'SERIAL'], data: rows, selectedRow: 0, batchPath: batch };
  const path = join(data, 'Unit.tqc');
  const saveElsewhere = (words: string): void =>
    writeDesign(
      path,
      [text(`${words} {ITEM} {SERIAL}`, 0, 0)],
      { fullSVG: true, printerConfig: { PRINTER_ROWS: 'ALL' } },
      dataImport,
    );
  saveElsewhere('Rev A');
  await (await app.home()).drop('Tavrel', [path]);
  const window = await app.design('Unit');
  await window.click('Allow');
  await window.seeNot('Allow');
  const order = async (name: string): Promise<string[]> => {
    // Splitting gives one piece more than there are matches, which is just the count to wait for:
    // with two PDFs in the log it is 3.
    const count = app.log('main.log').split('mock saved PDF to ').length;
    // The header is written in other case than the design's ITEM and SERIAL, and must still match
    // them.
    writeFileSync(join(batch, name), 'Item,Serial\nX,S8\nY,S9\nZ,S10\n');
    return textsOf((await printedPdfs(app, count)).at(-1)!);
  };
  await wait(1500);
  expect(await order('1.csv')).toEqual(['Rev A X S8', 'Rev A Y S9', 'Rev A Z S10']);
  saveElsewhere('Rev B');
  expect(await order('2.csv')).toEqual(['Rev B X S8', 'Rev B Y S9', 'Rev B Z S10']);
  saveElsewhere('Rev C');
  // Rows count from one, so this is C with S3.
  const response = await get('pdf', { design: 'Unit', rows: '3' });
  const file = join(data, 'row.pdf');
  writeFileSync(file, Buffer.from(await response.arrayBuffer()));
  // The design's own one: its sender doesn't know which order came last.
  expect(textsOf(file)).toEqual(['Rev C C S3']);
});

test('A request prints what was saved before it came, also while many others wait', async () => {
  const { data, get } = await startServers({ designs: { Busy: 'hello' } });
  const path = join(data, 'Busy.tqc');
  const request = async (): Promise<string> => {
    const response = await get('pdf', { design: 'Busy', variables: "ITEM:'A'" });
    const file = join(data, `${crypto.randomUUID()}.pdf`);
    writeFileSync(file, Buffer.from(await response.arrayBuffer()));
    return textsOf(file).join();
  };
  const save = (version: string) => writeDesign(path, [text(`${version} {ITEM}`, 0, 0)], { fullSVG: true });
  save('Rev 0');
  // Its window is open from here on.
  await request();
  const labels: Promise<string>[] = [];
  const versions = ['Rev 1', 'Rev 2', 'Rev 3', 'Rev 4'];
  for (const version of versions) {
    save(version);
    labels.push(request(), request(), request());
    // Goes on once the first of the three new requests is answered, or after 150 ms, so the next
    // save can fall among requests that still wait.
    await Promise.race([labels.at(-3), wait(150)]);
  }
  const printed = await Promise.all(labels);
  // A newer one may come in before their turn.
  const tooOld = printed.filter((label, index) => label < `${versions[Math.floor(index / 3)]} A`);
  expect(tooOld).toEqual([]);
  expect(printed.at(-1)).toBe('Rev 4 A');
});
