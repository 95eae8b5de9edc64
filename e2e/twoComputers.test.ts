import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { expect, test } from 'vitest';
import type { PrintJobRecord } from '../src/model/records';
import { startTavrel, testFolder, until } from './helper';
import { barcodesOf, printEnded } from './printed';
import { freePort } from './servers';
import type { Tavrel } from './tavrel';

// Two computers share a folder: each has a data folder and a program of its own.

const ordersOf = (design: string): string => join(dirname(design), 'orders');

/** A design whose labels are numbered, as an earlier version has saved it. */
const numberedDesign = (folder: string): string => {
  const path = join(folder, 'Crates.tqc');
  const design = JSON.parse(readFileSync(join(import.meta.dirname, '../examples/hello.tqc'), 'utf8'));
  const { objects } = design.canvasRecord;
  objects[0].config.text = '{BATCH}';
  objects.find(({ type }: { type: string }) => type === 'ELEMENT_BARCODE').config.text = '{CALC:SERIAL}';
  const serial = { name: 'SERIAL', kind: 'CALC', value: 'SN0001', config: { calc_operation: 'CALC_ADD' } };
  const batch = { name: 'BATCH', kind: null, value: '', config: {} };
  design.canvasRecord.variables = [serial, batch];
  design.canvasRecord.variablesCached = [serial, batch];
  design.dataImport.batchPath = ordersOf(path);
  mkdirSync(ordersOf(path));
  writeFileSync(path, JSON.stringify(design));
  return path;
};

/** A computer that prints the design, and others in its folder, for other programs. */
const newComputer = async (design: string, ...others: readonly string[]) => {
  const data = testFolder();
  const outputFolders = { [ordersOf(design)]: [design] };
  writeFileSync(
    join(data, 'Settings'),
    JSON.stringify({ httpEnabled: true, pinnedDocs: [design, ...others], outputFolders }),
  );
  const port = String(await freePort());
  const address = `http://127.0.0.1:${port}/api/v1`;
  let app: Tavrel;
  const start = async () => {
    app = await startTavrel({ data, env: { TAVREL_HTTP_PORT: port } });
    await until(async () => (await fetch(address).catch(() => null)) !== null, 'No HTTP server');
  };
  const ask = (fields: Record<string, string>) =>
    fetch(`${address}/print?${new URLSearchParams({ design: 'Crates', window: 'show', ...fields })}`);
  await start();
  return {
    ask,
    app: () => app,
    /** The number that the label holds. */
    print: async (variables = "BATCH:''", design = 'Crates'): Promise<string[]> => {
      const response = await ask({ design, variables, ignoreWarnings: 'true' });
      if (!response.ok) throw new Error(await response.text());
      return barcodesOf(response);
    },
    /** The number on the label that the person at the window prints. */
    printedBy: async (act: () => Promise<void>) => {
      const jobs = () => app.messages.filter(({ name }) => name === 'startPrintJob');
      const { length } = jobs();
      await act();
      await until(async () => jobs().length > length, 'Nothing printed');
      await printEnded(app);
      return (jobs().at(-1)!.payload as PrintJobRecord).variables!['CALC:SERIAL'];
    },
    /** The orders whose labels went to the printer here. */
    orders: (): string[] =>
      app.messages
        .filter(({ name }) => name === 'startPrintJob')
        .map(({ payload }) => (payload as PrintJobRecord).variables!.BATCH)
        .filter((name) => name?.startsWith('Order')),
    start,
    /** Ends the program in the middle of a long print. */
    fail: async () => {
      const printing = () => app.messages.filter(({ name }) => name === 'takeNumbers').length;
      const before = printing();
      const lost = ask({ variables: "BATCH:''", copies: '500' }).catch(() => null);
      await until(async () => printing() > before, 'Takes no numbers');
      app.process.kill('SIGKILL');
      await Promise.all([lost, app.ended]);
    },
  };
};

test('Two computers that print one design, and fail, give each serial number and print each order once', async () => {
  const path = numberedDesign(testFolder());
  const [server, desk] = await Promise.all([newComputer(path), newComputer(path)]);
  const both = async () =>
    (await Promise.all([server, desk, server, desk].map(({ print }) => print()))).flat();
  const numbers = await both();
  expect([...numbers].sort()).toEqual(['SN0001', 'SN0002', 'SN0003', 'SN0004']);

  // Somebody begins anew at his desk, and saves the design with that number: both go on from there.
  const window = await desk.app().design('Crates', 'Data');
  await window.fill('SERIAL', 'SN0002');
  await window.see('Counts on from here.');
  await window.press('Ctrl+S');
  await until(async () => JSON.parse(readFileSync(path, 'utf8')).path === path, 'Not saved');
  await window.showTab('Print');
  expect(await desk.printedBy(() => window.click('Print'))).toBe('SN0002');
  expect(await server.print("SERIAL:'SN0003'")).toEqual(['SN0003']);
  const anew = await both();
  expect([...anew].sort()).toEqual(['SN0004', 'SN0005', 'SN0006', 'SN0007']);

  // "Print Last" is that person's label, whatever other programs have printed meanwhile.
  const again = async () => {
    await window.press('Ctrl+L');
    await window.see('Printed again: SN0002');
  };
  expect(await desk.printedBy(again)).toBe('SN0002');

  // One of them ends while both print orders. The other one prints the rest, and says of which nobody knows.
  const orders = Array.from({ length: 8 }, (_, index) => `Order ${index + 1}`);
  for (const order of orders) writeFileSync(join(ordersOf(path), `${order}.csv`), `Batch\n${order}\n`);
  await until(async () => server.orders().length > 0 && desk.orders().length > 0, 'One prints all orders');
  server.app().process.kill('SIGKILL');
  await server.app().ended;
  const inDoubt = async () => {
    const notes = await window.evaluate(() => document.querySelector('[role=status]')?.textContent ?? '');
    return [...notes.matchAll(/(Order \d)\.csv in the batch folder: The program ended/g)].map(
      ([, name]) => name,
    );
  };
  const known = async () => new Set([...server.orders(), ...desk.orders(), ...(await inDoubt())]);
  await until(async () => (await known()).size === orders.length, 'Not all orders');
  const printed = [...server.orders(), ...desk.orders()];
  expect(printed).toHaveLength(new Set(printed).size);
  expect((await inDoubt()).length).toBeLessThan(2);

  await desk.fail();
  await server.start();
  anew.push(...(await server.print()));
  expect(new Set(anew).size).toBe(5);

  // Nothing prints when the folder takes no numbers, and the other program learns why.
  mkdirSync(join(dirname(path), '.tavrel-serial-numbers.lock'));
  await expect(server.print()).rejects.toThrow('The serial numbers of this design can not be kept');
});

test('A number that somebody types in a copy, and sends back, leaves the original where it counts on both computers', async () => {
  const path = numberedDesign(testFolder());
  const copy = join(dirname(path), 'Copy.tqc');
  // Without the folder of orders, which only one design can have.
  writeFileSync(copy, readFileSync(path, 'utf8').replace(/"batchPath":"[^"]*"/, '"batchPath":null'));
  const [server, desk] = await Promise.all([newComputer(path, copy), newComputer(path, copy)]);
  const [original, copied] = [undefined, 'Copy'];
  const print = async (...designs: readonly (string | undefined)[]) => {
    const numbers = [];
    for (const [i, design] of designs.entries())
      numbers.push(...(await [server, desk][i % 2]!.print(undefined, design)));
    return numbers;
  };
  expect(await print(original, original, original, copied)).toEqual(['SN0001', 'SN0002', 'SN0003', 'SN0004']);

  const window = await desk.app().design('Copy', 'Data');
  await window.fill('SERIAL', 'SN0001');
  await window.showTab('Print');
  await window.see('SERIAL SN0001 may have printed before. The Data tab returns to the highest number.');
  expect(await desk.printedBy(() => window.click('Print'))).toBe('SN0001');
  expect(await print(copied, copied, original, original)).toEqual(['SN0002', 'SN0003', 'SN0005', 'SN0006']);

  // Neither printed nor saved.
  await window.showTab('Data');
  await window.click('Return to SN0005');
  await window.seeNot('Counts on from here.');
  expect(await print(copied, copied, original, original)).toEqual(['SN0007', 'SN0008', 'SN0009', 'SN0010']);

  // One label again, and back by hand: the original has printed this number meanwhile.
  const type = async (number: string) => {
    await window.showTab('Data');
    await window.fill('SERIAL', number);
    await window.showTab('Print');
    return desk.printedBy(() => window.click('Print'));
  };
  expect([await type('SN0002'), await type('SN0009')]).toEqual(['SN0002', 'SN0011']);
  expect(await print(original, copied)).toEqual(['SN0012', 'SN0013']);
});
