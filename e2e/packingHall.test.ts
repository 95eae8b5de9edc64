import { chmodSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { connectAsync } from 'mqtt';
import { expect, onTestFinished, test } from 'vitest';
import { printersOfAllFamilies } from '../src/drivers/testing/printers';
import { readers } from '../src/drivers/testing/readers/readers';
import { type SimulatedDevice, SimulatedUsb } from '../src/drivers/testing/simulatedUsb';
import { DataSourceRecord, type ImportRecord } from '../src/model/records';
import { barcode, writeDesign } from './designs';
import { Tavrel, type TestWindow, until } from './helper';
import { readBarcodesOf } from './printed';
import { setupToken, startPushService, userId } from './pushService';
import { startServers, type Told } from './servers';

// A packing hall: five designs and four printers, a person, and programs that print by every road at the same time.

const deviceOf = (id: string): SimulatedDevice =>
  printersOfAllFamilies.find(({ printer }) => printer.id === id)!.device;

const argox = { ...deviceOf('Argox-USB-argox1'), answers: { '\r\nUS\r\n': '\x06' } };
const withoutPaper = deviceOf('Argox-USB-argox1');

/** What the last transfer of a label holds, and who reads the printer's language. */
const printers = {
  'Argox-USB-argox1': { device: argox, mark: 'GW0,0,', reader: 'Argox', dpi: 300 },
  'Zebra-USB-epl1': { device: deviceOf('Zebra-USB-epl1'), mark: 'GW0,0,', reader: 'ZEBRA', dpi: 203 },
  'Zebra-USB-zebra1': { device: deviceOf('Zebra-USB-zebra1'), mark: '^FS^XZ\n\n', reader: 'ZEBRA', dpi: 300 },
  'Rollo-USB-rollo1': { device: deviceOf('Rollo-USB-rollo1'), mark: 'BITMAP', reader: 'ROLLO', dpi: 203 },
};
type Printer = keyof typeof printers;

/** Each design's own printer. The person works at Desk. */
const designs = {
  Desk: 'Argox-USB-argox1',
  Shop: 'Zebra-USB-epl1',
  Line: 'Zebra-USB-zebra1',
  Pick: 'Argox-USB-argox1',
  Cloud: 'Rollo-USB-rollo1',
} as const satisfies Record<string, Printer>;
type Design = keyof typeof designs;

type Row = Readonly<Record<'NO' | 'NAME', string>>;

/** Labels that somebody has asked for together, and what he knows of them. */
interface Order {
  readonly labels: readonly string[];
  /** Unknown: the program ended before it answered. */
  answer: 'printed' | 'refused' | 'unknown' | null;
  file?: string;
}

const listOf = (rows: readonly Row[]) =>
  ['NO,NAME', ...rows.map(({ NO, NAME }) => `${NO},${NAME}`)].map((line) => `${line}\n`).join('');

/** Stands in for the program that keeps the user's keys. */
const keyring = (): NodeJS.ProcessEnv => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-keys-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const program = join(folder, 'secret-tool');
  writeFileSync(
    program,
    `#!/bin/sh\nif [ "$1" = store ]; then cat > ${folder}/key; else cat ${folder}/key 2>/dev/null; fi\n`,
  );
  chmodSync(program, 0o755);
  return { PATH: `${folder}:${process.env.PATH}` };
};

test('In a packing hall each label comes out once, on its printer and with its data, or the answer says so', async () => {
  const usb = new SimulatedUsb();
  onTestFinished(() => usb.remove());
  for (const { device } of Object.values(printers)) usb.plugIn(device);
  const service = await startPushService();
  const hall = await startServers({
    env: { ...usb.env, ...keyring() },
    designs: Object.fromEntries(Object.keys(designs).map((name) => [name, 'hello'])),
    settings: service.settings,
  });
  const { data, httpAddress, mqttAddress } = hall;
  const { app } = hall;

  const pathOf = (design: Design) => join(data, `${design}.tqc`);
  const folders = {
    Pick: join(data, 'orders'),
    Cloud: join(data, 'integrations/ch_shop_till4', userId),
  };
  mkdirSync(folders.Pick);
  let last = 100;
  const newRow = (): Row => {
    const NO = String(++last);
    return { NO, NAME: `Box${last * 7}` };
  };
  const people = Array.from({ length: 24 }, newRow);
  const everybody = [...people];
  const list = join(data, 'desk.csv');
  writeFileSync(list, listOf(people));
  const write = (design: Design, rows: Partial<ImportRecord> = {}) => {
    const path = pathOf(design);
    const code = barcode(`{NO};{NAME};${design}`, -200, -200);
    writeDesign(path, [code], { widthMeasure: '2', heightMeasure: '2' }, rows);
    writeFileSync(
      path,
      JSON.stringify({ ...JSON.parse(readFileSync(path, 'utf8')), printerId: designs[design] }),
    );
  };
  const dataSource = DataSourceRecord({ resource: 'filename', config: { path: 'desk.csv' } });
  write('Desk', { header: ['NO', 'NAME'], data: people, selectedRow: 0, dataSource });
  write('Shop');
  write('Line');
  write('Pick', { batchPath: folders.Pick });
  write('Cloud', { batchPath: folders.Cloud });

  const orders: Order[] = [];
  const labelOf = (design: Design, { NO, NAME }: Row, printer: Printer = designs[design]) =>
    `${printer} ${NO};${NAME};${design}`;
  const newOrder = (design: Design, rows: readonly Row[], more: Partial<Order> = {}, printer?: Printer) => {
    const order: Order = { labels: rows.map((row) => labelOf(design, row, printer)), answer: null, ...more };
    orders.push(order);
    return order;
  };

  const labels: string[] = [];
  /** Labels come in one transfer or several. */
  const begun = new Map<string, Buffer>();
  const takeLabels = async () => {
    for (const [name, { device, mark, reader, dpi }] of Object.entries(printers))
      for (const { bytes } of usb.takeTransfers(device.serial)) {
        if (bytes.includes('CT~~CD')) begun.set(name, Buffer.alloc(0));
        const job = Buffer.concat([begun.get(name) ?? Buffer.alloc(0), bytes]);
        if (begun.has(name)) begun.set(name, job);
        if (!bytes.includes(mark)) continue;
        const { width, dots, copies } = readers[reader]!(job, { dpi });
        const pixels = new Uint8Array(dots.length * 4).fill(255);
        for (const [i, dot] of dots.entries()) if (dot) pixels.fill(0, i * 4, i * 4 + 3);
        const [found] = await readBarcodesOf(pixels, width, dots.length / width);
        for (let copy = 0; copy < copies; copy++) labels.push(`${name} ${found?.text ?? 'unreadable'}`);
      }
  };
  const missing = () =>
    orders
      .filter(({ answer }) => answer === 'printed')
      .flatMap((order) => order.labels.filter((label) => !labels.includes(label)));
  const allPrinted = () =>
    until(
      async () => {
        await takeLabels();
        return orders.every(({ answer }) => answer) && missing().length === 0;
      },
      'Labels or answers are missing',
      () => JSON.stringify([missing(), orders.filter(({ answer }) => !answer)], null, 1),
    );

  const byHttp = async (design: Design, printer?: Printer) => {
    const variables = [newRow(), newRow()];
    const order = newOrder(design, variables, {}, printer);
    const request = { method: 'POST', body: JSON.stringify({ design, variables, printer }) };
    const answer = await fetch(`${httpAddress}/api/v1/print`, request)
      .then((response) => response.json())
      .catch(() => null);
    order.answer = answer ? (answer.success ? 'printed' : 'refused') : 'unknown';
    return answer;
  };

  const mqtt = await connectAsync(mqttAddress, { reconnectPeriod: 200 });
  onTestFinished(() => void mqtt.end(true));
  const sent = new Map<string, Order>();
  mqtt.on('message', (_topic, message) => {
    const { requestRef = '', status } = JSON.parse(message.toString()) as Told;
    const order = sent.get(requestRef);
    if (order && (status as { lifecycle?: string }).lifecycle === 'PRINT_FINISH') order.answer = 'printed';
  });
  await mqtt.subscribeAsync('$TV/status');
  const byMqtt = (design: Design) => {
    const variables = newRow();
    const requestRef = `order-${variables.NO}`;
    sent.set(requestRef, newOrder(design, [variables]));
    const printer = designs[design];
    return mqtt.publishAsync('$TV/print', JSON.stringify({ design, variables, printer, requestRef }), {
      qos: 0,
    });
  };

  const open = (argument: string) => new Tavrel({ data, args: [argument] }).ended;
  /** A link has no answer but a message on the screen. */
  const byLink = async (design: Design) => {
    const row = newRow();
    newOrder(design, [row], { answer: 'printed' });
    const variables = `{NO:'${row.NO}',NAME:'${row.NAME}'}`;
    await open(`tavrel://print?file=${pathOf(design)}&variables=${variables}&printer=${designs[design]}`);
  };
  const byFile = () => {
    const rows = [newRow(), newRow(), newRow()];
    const file = `${rows[0]!.NO}.csv`;
    newOrder('Pick', rows, { answer: 'printed', file });
    writeFileSync(join(folders.Pick, file), listOf(rows));
  };
  let announced = 0;
  const byPush = () => {
    const rows = [newRow(), newRow()];
    newOrder('Cloud', rows, { answer: 'printed', file: `${announced}.csv` });
    service.announce(listOf(rows), `${Date.now()}${1000 + announced++}`);
  };

  let desk: TestWindow;
  /** The person comes to work: her design, and those that print what lies in their folders. */
  const begin = async () => {
    for (const design of ['Pick', 'Cloud', 'Desk'] as const) {
      await open(pathOf(design));
      await app.design(design, null);
    }
    desk = await app.design('Desk', 'Data');
    await desk.click('Data');
    await desk.click('Form');
    await desk.see('[aria-label=NAME]');
  };
  const byHand = async () => {
    const row = people.shift()!;
    for (const key of row.NO) await desk.key(key);
    await desk.key('Enter');
    newOrder('Desk', [row], { answer: 'printed' });
  };

  const home = await app.home();
  await open(`tavrel://integration/client/${setupToken}`);
  await home.click('Accept Corner Shop');
  await home.see('Connected');
  await begin();
  for (const design of ['Pick', 'Cloud'] as const) await (await app.design(design, null)).click('Allow');

  // All at once, while paper runs out and the list is saved anew.
  const programs = Promise.all([
    ...Array.from({ length: 6 }, () => byHttp('Shop')),
    ...Array.from({ length: 3 }, () => byHttp('Desk', 'Rollo-USB-rollo1')),
    ...Array.from({ length: 8 }, () => byMqtt('Line')),
    byLink('Shop'),
    byLink('Line'),
    byLink('Desk'),
  ]);
  for (let round = 0; round < 6; round++) {
    byFile();
    byPush();
    if (round === 2) writeFileSync(list, listOf(everybody.toReversed()));
    if (round === 4) usb.plugIn(withoutPaper);
    await byHand();
  }
  await desk!.see('Media out');
  expect(await byHttp('Shop')).toEqual({ success: true });
  usb.plugIn(argox);
  await programs;
  await allPrinted();
  expect(labels.toSorted()).toEqual(orders.flatMap((order) => order.labels).toSorted());
}, 180_000);
