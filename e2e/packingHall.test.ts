/*
 * Runs the program against simulated USB printers and compares what comes out of them with what
 * was asked for. Each road notes an order with its expected labels before sending it, and answers
 * or log messages then fill in what was told. takeLabels decodes the transfers into the same
 * strings that labelOf makes, printer id first, so both sides can be compared as text. The program
 * is ended twice in the middle of its work and started again, and unsettled orders go on through
 * goOn. The final comparison relies on allPrinted, which waits until the orders are settled.
 */
import { chmodSync, existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { connectAsync } from 'mqtt';
import { expect, onTestFinished, test } from 'vitest';
import { printersOfAllFamilies } from '../src/drivers/testing/printers';
import { readers } from '../src/drivers/testing/readers/readers';
import { type SimulatedDevice, SimulatedUsb } from '../src/drivers/testing/simulatedUsb';
import { DataSourceRecord, type ImportRecord } from '../src/model/records';
import { barcode, writeDesign } from './designs';
import { startTavrel, Tavrel, type TestWindow, testFolder, until } from './helper';
import { readBarcodesOf } from './printed';
import { setupToken, startPushService, userId } from './pushService';
import { startServers, type Told } from './servers';

// A packing hall: five designs and four printers, a person, and programs that print by every road at the same time.

const deviceOf = (id: string): SimulatedDevice =>
  printersOfAllFamilies.find(({ printer }) => printer.id === id)!.device;

/**
 * The answers are replaced as a whole and the serial stays, so plugging in either object changes
 * only how the same printer replies. With withoutPaper the Desk window comes to show "Media out".
 */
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

/** How many labels have come out, as far as it is known. */
interface Outcome {
  /**
   * Both bounds are inclusive: the number of labels found in the end must lie between them. A
   * least equal to the order's size is a promise that all come out.
   */
  readonly least: number;
  readonly most: number;
}

/** Labels that somebody has asked for together. */
interface Order {
  readonly labels: readonly string[];
  /** What he was told of them; null as long as he knows nothing. */
  told: Outcome | null;
  /** What he does when the program has ended in the middle of them. */
  goOn?(): unknown;
  /** It came by a link, which has no answer. */
  isLink?: boolean;
  isTyped?: boolean;
  /** It lies in a batch folder. */
  file?: string;
}

/**
 * Reads the bounds from the wording of a message. For three labels, "All its labels" gives 3 to 3;
 * "2 labels have" together with "may have" gives 2 to 3; a text with none of these, such as a
 * plain error, gives 0 to 0.
 */
const outcomeIn = (text: string, count: number): Outcome => {
  if (text.includes('All its labels')) return { least: count, most: count };
  const least = Number(/(\d+) labels? ha/.exec(text)?.[1] ?? 0);
  return { least, most: least + (text.includes('may have') ? 1 : 0) };
};

const listOf = (rows: readonly Row[]) =>
  ['NO,NAME', ...rows.map(({ NO, NAME }) => `${NO},${NAME}`)].map((line) => `${line}\n`).join('');

/** Stands in for the program that keeps the user's keys. */
const keyring = (): NodeJS.ProcessEnv => {
  // Stands first on the PATH, so this script is found before an installed secret-tool. Any command
  // other than store prints the key, or nothing as long as none is stored.
  const folder = testFolder();
  const program = join(folder, 'secret-tool');
  writeFileSync(
    program,
    `#!/bin/sh\nif [ "$1" = store ]; then cat > ${folder}/key; else cat ${folder}/key 2>/dev/null; fi\n`,
  );
  chmodSync(program, 0o755);
  return { PATH: `${folder}:${process.env.PATH}` };
};

/** The process and all that it has started. */
const withHelpers = (pid: number): readonly number[] => {
  // Without children the text is empty and splits into one empty string; filter(Boolean) drops it,
  // as it would otherwise be followed as process 0. Parents come before their children in the
  // result.
  const started = readFileSync(`/proc/${pid}/task/${pid}/children`, 'utf8').trim().split(' ').filter(Boolean);
  return [pid, ...started.flatMap((child) => withHelpers(Number(child)))];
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
  // Replaced at each restart. Functions such as doubtOf and begin read it when they are called,
  // and so reach the program that runs now.
  let { app } = hall;

  const pathOf = (design: Design) => join(data, `${design}.tqc`);
  const folders = {
    Pick: join(data, 'orders'),
    Cloud: join(data, 'integrations/ch_shop_till4', userId),
  };
  mkdirSync(folders.Pick);
  let last = 100;
  // No number is given twice, so a label's text belongs to one order and a second print of it
  // shows as a duplicate. The first row is 101 with Box707, from 101 * 7.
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
  const newOrder = (design: Design, rows: readonly Row[], printer?: Printer): Order => {
    const order = { labels: rows.map((row) => labelOf(design, row, printer)), told: null };
    orders.push(order);
    return order;
  };
  // Roads without an answer call this in advance, which makes it a demand: allPrinted then waits
  // until all labels of the order are out.
  const tellPrinted = (order: Order) => {
    order.told = { least: order.labels.length, most: order.labels.length };
  };

  const labels: string[] = [];
  /** Labels come in one transfer or several. */
  const begun = new Map<string, Buffer>();
  const takeLabels = async () => {
    for (const [name, { device, mark, reader, dpi }] of Object.entries(printers))
      for (const { bytes } of usb.takeTransfers(device.serial)) {
        // Once a printer has sent this, its transfers are gathered until the mark comes; for the
        // others each transfer is read by itself. The empty buffer also drops what an interrupted
        // job has left behind.
        if (bytes.includes('CT~~CD')) begun.set(name, Buffer.alloc(0));
        const job = Buffer.concat([begun.get(name) ?? Buffer.alloc(0), bytes]);
        if (begun.has(name)) begun.set(name, job);
        if (!bytes.includes(mark)) continue;
        const { width, dots, copies } = readers[reader]!(job, { dpi });
        // Four bytes for each dot, opaque white at first. A set dot clears its colour and keeps
        // the alpha: dot 2 sets bytes 8 to 10 to 0 and leaves byte 11 at 255.
        const pixels = new Uint8Array(dots.length * 4).fill(255);
        for (const [i, dot] of dots.entries()) if (dot) pixels.fill(0, i * 4, i * 4 + 3);
        const [found] = await readBarcodesOf(pixels, width, dots.length / width);
        // One entry for each copy, so a wrong copy count shows as duplicates. "unreadable" belongs
        // to no order and fails the last check.
        for (let copy = 0; copy < copies; copy++) labels.push(`${name} ${found?.text ?? 'unreadable'}`);
      }
  };
  /** The windows say of which files nobody knows whether all has come out. */
  const doubtOf = (file: string) =>
    app.log('renderer.log').split(`${file} was not printed: The program ended while it was printing`)[1];
  // The first line after the message tells how many came out and replaces the promise made when
  // the file was put there. Without such a message the promise stands.
  const readDoubt = (order: Order) => {
    const doubt = order.file && !isOut(order) && doubtOf(order.file);
    if (doubt) order.told = outcomeIn(doubt.split('\n')[0]!, order.labels.length);
  };
  const isPromised = ({ labels: own, told }: Order) => told?.least === own.length;
  const isOut = (order: Order) => order.labels.every((label) => labels.includes(label));
  const allPrinted = () => {
    // An order is settled once it has an answer and, if that promises all its labels, they are
    // out. Partial answers are not waited for; their bounds are checked at the end.
    const missing = () => orders.filter((order) => !order.told || (isPromised(order) && !isOut(order)));
    return until(
      async () => {
        await takeLabels();
        for (const order of orders) readDoubt(order);
        return missing().length === 0;
      },
      'Labels or answers are missing',
      () => JSON.stringify(missing(), null, 1),
      60_000,
    );
  };

  const byHttp = (design: Design, printer: Printer = designs[design]) => {
    const variables = [newRow(), newRow()];
    const order = newOrder(design, variables, printer);
    const requestRef = `order-${variables[0]!.NO}`;
    const request = { method: 'POST', body: JSON.stringify({ design, variables, printer, requestRef }) };
    // Serves the first sending and those after a restart, with the same requestRef. A promised
    // order is not sent again, so the program itself has to finish it. A lost connection leaves
    // told at null, and the next restart asks anew.
    order.goOn = async () => {
      if (isPromised(order)) return;
      // What it was told before says nothing of this time, whose answer may be lost.
      order.told = null;
      const answer = await fetch(`${httpAddress}/api/v1/print`, request)
        .then((response) => response.json())
        .catch(() => null);
      if (answer?.success) tellPrinted(order);
      else if (answer) order.told = outcomeIn(answer.outcome ?? answer.error, variables.length);
      return answer;
    };
    return order.goOn();
  };

  const mqtt = await connectAsync(mqttAddress, { reconnectPeriod: 200 });
  onTestFinished(() => void mqtt.end(true));
  const sent = new Map<string, Order>();
  mqtt.on('message', (_topic, message) => {
    const { requestRef = '', status } = JSON.parse(message.toString()) as Told;
    const order = sent.get(requestRef);
    if (!order || order.told) return;
    // A status that is a plain string gives undefined for all three names and is read as text
    // below. An object with neither PRINT_FINISH nor a code settles nothing, and told stays null.
    const { lifecycle, code, message: text } = status as Record<string, string>;
    if (lifecycle === 'PRINT_FINISH') tellPrinted(order);
    else if (typeof status === 'string' || code) order.told = outcomeIn(text ?? String(status), 1);
  });
  await mqtt.subscribeAsync('$TV/status');
  const byMqtt = (design: Design) => {
    const variables = newRow();
    const requestRef = `order-${variables.NO}`;
    const order = newOrder(design, [variables]);
    sent.set(requestRef, order);
    const printer = designs[design];
    order.goOn = () => {
      if (isPromised(order)) return;
      order.told = null;
      return mqtt.publishAsync('$TV/print', JSON.stringify({ design, variables, printer, requestRef }));
    };
    return order.goOn();
  };

  const open = (...args: readonly string[]) => new Tavrel({ data, args }).ended;
  const byLink = async (design: Design) => {
    const row = newRow();
    const order = newOrder(design, [row]);
    order.isLink = true;
    tellPrinted(order);
    const variables = `{NO:'${row.NO}',NAME:'${row.NAME}'}`;
    await open(`tavrel://print?file=${pathOf(design)}&variables=${variables}&printer=${designs[design]}`);
  };
  const byFile = () => {
    const rows = [newRow(), newRow(), newRow()];
    const order = newOrder('Pick', rows);
    const file = join(folders.Pick, `${rows[0]!.NO}.csv`);
    const write = () => writeFileSync(file, listOf(rows));
    order.file = file;
    // A file that is gone needs nothing more, and one reported as doubtful must not be written
    // again, as some of its labels may be out already.
    order.goOn = () => existsSync(file) && !doubtOf(file) && write();
    tellPrinted(order);
    write();
  };
  let announced = 0;
  const byPush = () => {
    const rows = [newRow(), newRow()];
    const order = newOrder('Cloud', rows);
    order.file = join(folders.Cloud, `${announced}.csv`);
    tellPrinted(order);
    // The counter keeps the ids apart even within one millisecond. It goes up only after it has
    // named the file above: 0.csv goes with an id ending in 1000.
    service.announce(listOf(rows), `${Date.now()}${1000 + announced++}`);
  };

  const opened = ['Pick', 'Cloud', 'Desk'] as const;
  let desk: TestWindow;
  /** The person comes to work: her design, and those that print what lies in their folders. */
  const begin = async () => {
    for (const design of opened) await app.design(design, null);
    desk = await app.design('Desk', 'Data');
    await desk.click('Data');
    await desk.click('Form');
    await desk.see('[aria-label=NAME]');
  };
  /** It stands in the window that came first. */
  const readBox = async (title: string) => {
    const windows = await Promise.all(opened.map((design) => app.design(design, null)));
    const isIn = (window: TestWindow) => window.shows(title);
    const window = await until(async () => {
      for (const one of windows) if (await isIn(one)) return one;
      return null;
    }, `No box: ${title}`);
    await window.click('OK');
  };
  const byHand = async () => {
    const row = people.shift()!;
    const order = newOrder('Desk', [row]);
    tellPrinted(order);
    order.isTyped = true;
    // She sees which label has not come out.
    order.goOn = async () => {
      for (const key of row.NO) await desk.key(key);
      await desk.key('Enter');
    };
    await order.goOn();
  };

  const home = await app.home();
  await open(`tavrel://integration/client/${setupToken}`);
  await home.click('Accept Corner Shop');
  await home.see('Connected');
  await open(...opened.map(pathOf));
  await begin();
  for (const design of ['Pick', 'Cloud'] as const) await (await app.design(design, null)).click('Allow');

  const programs: unknown[] = [];
  /** All at once. */
  const send = () =>
    programs.push(
      ...Array.from({ length: 4 }, () => byHttp('Shop')),
      ...Array.from({ length: 2 }, () => byHttp('Desk', 'Rollo-USB-rollo1')),
      ...Array.from({ length: 5 }, () => byMqtt('Line')),
      ...(['Shop', 'Line', 'Desk'] as const).map(byLink),
    );
  const round = async () => {
    byFile();
    byPush();
    await byHand();
  };

  // Paper runs out, and the list is saved anew.
  send();
  await round();
  // Reversing moves row 101 from the first place to the last while the Desk window is open. A
  // number typed afterwards must still print its own row, not the one now at its old place.
  writeFileSync(list, listOf(everybody.toReversed()));
  await round();
  usb.plugIn(withoutPaper);
  await round();
  await desk!.see('Media out');
  expect(await byHttp('Shop')).toEqual({ success: true });
  usb.plugIn(argox);

  // Counts the cut-off messages already dealt with, as main.log still holds those of earlier
  // starts. If the first restart finds 2, the second begins with the third.
  let told = 0;
  for (const signal of ['SIGTERM', 'SIGKILL'] as const) {
    await takeLabels();
    const { length } = labels;
    send();
    await round();
    // At least six new labels have to be out, of the 26 just asked for, before the signal is sent.
    await until(async () => takeLabels().then(() => labels.length > length + 5), 'Nothing prints');
    // As a service is stopped: all its processes hear it at once.
    for (const pid of signal === 'SIGTERM' ? withHelpers(app.process.pid!) : [app.process.pid!])
      process.kill(pid, signal);
    // Answers still under way have to arrive and the last transfers have to be read before
    // anything is judged; otherwise printed orders would pass for lost ones.
    await Promise.all([app.ended, ...programs]);
    await takeLabels();
    // Orders come all the same.
    byFile();
    byPush();

    app = await startTavrel({ data, env: hall.env, args: opened.map(pathOf) });
    // The browser of a program that was killed has to end first.
    await until(() => app.design('Desk', null).catch(() => null), 'Does not start again');
    await until(async () => (await fetch(httpAddress).catch(() => null)) !== null, 'No HTTP server');
    const lost = orders.filter((order) => order.isLink && order.told?.least && !isOut(order));
    const cutOff = [...app.log('main.log').matchAll(/cut off: request-url.*: (.*)/g)].slice(told);
    told += cutOff.length;
    const unclear = cutOff.filter(([, outcome]) => outcome!.includes('may have'));
    // A link that was cut off although its label is out is accepted only if its message said "may
    // have": with 3 cut off and 2 lost, at least one must be unclear. The next check wants a
    // message for each lost label.
    expect(cutOff.length - lost.length).toBeLessThanOrEqual(unclear.length);
    expect(lost.length).toBeLessThanOrEqual(cutOff.length);
    // From here on the label must not appear any more: with most at 0, a late print makes the
    // order untrue.
    for (const order of lost) order.told = { least: 0, most: 0 };
    if (cutOff.length > 0) await readBox('Labels Missing');
    await begin();
    const pick = await app.design('Pick', null);
    const note = () => pick.evaluate(() => document.querySelector('[role=status]')?.textContent ?? '');
    // The loop below decides by what the windows have logged about the files, so it must not start
    // before this notice is there.
    await until(async () => (await note()).includes('put there anew'), 'Not told which orders wait');
    for (const order of orders) {
      readDoubt(order);
      if (order.told && isOut(order)) continue;
      const going = order.goOn?.();
      if (order.isTyped) await going;
      else programs.push(going);
    }
  }
  await allPrinted();
  const untrue = orders.filter(({ labels: own, told }) => {
    const out = own.filter((label) => labels.includes(label)).length;
    return !told || out < told.least || out > told.most;
  });
  expect(untrue).toEqual([]);
  expect(labels.toSorted()).toEqual([...new Set(labels)].toSorted());
  // Nothing may be printed that nobody ordered. A label on the wrong printer fails here too, since
  // the printer is part of its string.
  expect(orders.flatMap((order) => order.labels)).toEqual(expect.arrayContaining(labels));
}, 180_000);
