/*
 * Lets programs order labels over HTTP, MQTT and a batch folder, partly while a person prints from
 * the window, and reads what simulated USB printers receive. A test plugs in devices, starts the
 * servers and places orders, often after editing a saved design, then decodes the next label or
 * counts transfers. Taking transfers uses them up, so a label that is left untaken would be
 * mistaken for a later one. The helpers at the end turn decoded labels into dots, edges of lines
 * and pixels, so that paper and screen can be compared.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { readEpl } from '../src/drivers/testing/readers/epl';
import type { PrintedLabel } from '../src/drivers/testing/readers/printedLabel';
import type { SimulatedDevice } from '../src/drivers/testing/simulatedUsb';
import type { Values } from '../src/lib/values';
import { startTavrel, until } from './helper';
import { choosePrinter } from './labels';
import { type Dots, labelOnScreen, printEnded, readBarcodesOf, strayDots } from './printed';
import { followStatus, startServers, type Told } from './servers';
import { argox, simulatedUsb, withoutPaper } from './usb';

// What label printers get when other programs print.

/** 203 dots an inch. */
const zebra = { serial: 'Z1', vid: 0x0a5f, pid: 10, answers: { '\nUQ\n': 'TLP2844' } };

const simulatedPrinters = (...devices: SimulatedDevice[]) => {
  const usb = simulatedUsb(...devices);
  const nextLabel = (serial: string): Promise<PrintedLabel> =>
    until(async () => {
      // Takes all that has come and gives the first label among it. Others from the same take are
      // lost, so tests that count labels take the transfers themselves.
      const job = usb.takeTransfers(serial).find(({ bytes }) => bytes.includes('GW0,0,'));
      return job && readEpl(job.bytes);
    }, 'Nothing printed');
  return { usb, nextLabel };
};

type Get = Awaited<ReturnType<typeof startServers>>['get'];

/** The answer, once the program has found its printers. */
const print = (get: Get, fields: Record<string, string>): Promise<{ error?: string }> =>
  until(async () => {
    // The order is sent anew on each try, which does no harm as long as only the answer "not
    // found" leads to another. A success has no error, doesn't match the pattern and is returned.
    const answer = await (await get('print', fields)).json();
    return !/^Printer .+ not found$/.test(answer.error) && answer;
  }, 'Printer not found');

test('A design in full colour prints in one on a printer that has no other, whoever asks', async () => {
  const { usb, nextLabel } = simulatedPrinters(argox, zebra);
  const { app, get } = await startServers({ env: usb.env });
  const fields = { design: 'Badge', rows: '1', printer: 'Argox-USB-A1', window: 'show' };
  expect(await print(get, fields)).toEqual({ success: true });
  const label = await nextLabel('A1');
  const window = await app.design();
  const screen = await labelOnScreen(window, 1200, 900);
  // Behind the label follow the 25 dots that the printer leaves out before it begins.
  const printed = { width: label.width, height: 900, data: label.dots.subarray(0, 1200 * 900) };
  expect(strayDots(printed, screen)).toBe(0);

  // The person at the window has another printer, and prints while a program does.
  await choosePrinter(window, 'Zebra TLP 2844 EPL');
  // The same order without its printer. Both requests below must succeed while the window is set
  // to the Zebra.
  const { printer: _, ...look } = fields;
  for (const kind of ['print', 'pdf']) expect((await get(kind, look)).status).toBe(200);
  // Throws away what the Zebra has got so far, so that the label awaited next is the one from the
  // key press.
  usb.takeTransfers('Z1');
  // Not awaited yet, so that the program's order and the person's print overlap.
  const answer = print(get, fields);
  await window.press('Ctrl+P');
  await nextLabel('Z1');
  expect(await answer).toEqual({ success: true });
  await nextLabel('A1');
  // The window must still have its own printer after the program's order named another one.
  await window.press('Ctrl+P');
  await nextLabel('Z1');
});

test('Programs print a document where they name no printer, and for an empty name where the window does', async () => {
  const { usb, nextLabel } = simulatedPrinters(argox, zebra);
  const { app, data, get, httpAddress } = await startServers({ env: usb.env });
  const path = join(data, 'Badge.tqc');
  // The design itself names the Argox, so an order without a printer must become a document
  // although there is one it could fall back on.
  writeFileSync(
    path,
    JSON.stringify({ ...JSON.parse(readFileSync(path, 'utf8')), printerId: 'Argox-USB-A1' }),
  );
  const fields = { design: 'Badge', rows: '1', printer: 'Argox-USB-A1', window: 'show' };
  expect(await print(get, fields)).toEqual({ success: true });
  const label = await nextLabel('A1');
  const body = JSON.stringify({ design: 'Badge', rows: '1' });
  const unnamed = await fetch(`${httpAddress}/api/v1/print`, { method: 'POST', body });
  expect(await unnamed.json()).toEqual({ success: true });
  expect(app.log('main.log')).toContain('mock saved PDF');
  /** The other printer has larger dots, and the label in the window adapts to them. */
  const isSame = async () => Buffer.from(label.dots).equals((await nextLabel('A1')).dots);
  const window = await app.design('Badge');
  await choosePrinter(window, 'Zebra TLP 2844 EPL');
  await window.press('Ctrl+P');
  await nextLabel('Z1');
  expect(await print(get, fields)).toEqual({ success: true });
  // Each call takes one label from the Argox, so it belongs to exactly one order. The dots must
  // equal those of the first label, although the window is now set to the Zebra.
  expect(await isSame()).toBe(true);

  // A colleague saves the same design meanwhile.
  writeFileSync(path, `${readFileSync(path, 'utf8')} `);
  // The added space changes the file but not what its JSON means, so the label must stay the same
  // to the dot.
  expect(await print(get, fields)).toEqual({ success: true });
  expect(await isSame()).toBe(true);
  await printEnded(app);
  await window.press('Ctrl+P');
  await nextLabel('Z1');
  // An empty name is not the same as none: it stands for the window's printer, so this label is
  // awaited at the Zebra and not as a document.
  expect(await print(get, { ...fields, printer: '' })).toEqual({ success: true });
  await nextLabel('Z1');
});

test("Orders wait for the design's own printer while that is off, and hold up no other one", async () => {
  const { usb, nextLabel } = simulatedPrinters(zebra);
  const { app, data, get } = await startServers({ env: usb.env });
  const [path, orders] = [join(data, 'A.tqc'), join(data, 'orders')];
  mkdirSync(orders);
  const saved = JSON.parse(readFileSync(path, 'utf8'));
  const dataImport = { ...saved.dataImport, batchPath: orders };
  // The Argox isn't plugged in yet, so the design starts out with a printer that is missing.
  writeFileSync(path, JSON.stringify({ ...saved, dataImport, printerId: 'Argox-USB-A1' }));
  const toZebra = { design: 'A', rows: '1', printer: 'Zebra-USB-Z1', window: 'show' };
  expect(await print(get, toZebra)).toEqual({ success: true });
  await nextLabel('Z1');
  const design = await app.design('A');
  await design.click('Allow');
  await design.click('Dismiss');
  const { header, data: rows } = saved.dataImport;
  // The header and the cells of the first row, in the header's order, as the lines of a file.
  const order = [header, header.map((name: string) => rows[0][name])];
  // Each cell is quoted, so commas in it do no harm. Quotes within a cell aren't doubled, so the
  // cells must have none.
  const write = (name: string, lines: readonly string[][]) =>
    writeFileSync(join(orders, name), lines.map((cells) => `"${cells.join('","')}"\n`).join(''));
  write('1.csv', order);
  await design.see('The labels of the batch folder wait for it');
  expect(await print(get, toZebra)).toEqual({ success: true });
  await nextLabel('Z1');
  const left = () => readdirSync(orders).filter((name) => !name.startsWith('.'));
  // A file is removed once it has printed, so its presence shows that the order is still open.
  expect(left()).toEqual(['1.csv']);

  usb.plugIn(argox);
  await until(
    async () => left().length === 0,
    'The order was not removed',
    () => app.log('renderer.log').slice(-3000),
  );
  const labelsOn = (serial: string) =>
    usb.takeTransfers(serial).filter(({ bytes }) => bytes.includes('GW0,0,')).length;
  // The label that waited came out at the Argox. The Zebra's own two were taken before, so a 1 in
  // its place would mean that the order had strayed there.
  expect([labelsOn('A1'), labelsOn('Z1')]).toEqual([1, 0]);

  // Three rows, of which the middle one has each cell filled up with X to 90 characters. That
  // label fails and is told by its number, and the two around it must still print.
  write('2.csv', [...order, order[1]!.map((cell: string) => cell.padEnd(90, 'X')), order[1]!]);
  await design.see('2.csv in the batch folder: Label 2 of 3, row 2');
  // The two labels may come in different takes, so the counts are added up.
  let others = 0;
  await until(async () => {
    others += labelsOn('A1');
    return others === 2;
  }, 'Not both of the others');
  // At no time did an order become a document because its printer was missing.
  expect(app.log('main.log')).not.toContain('mock saved PDF');

  write('3.csv', order);
  await nextLabel('A1');
  // Also before the design is saved.
  await choosePrinter(design, 'Zebra TLP 2844 EPL');
  await until(async () => left().length === 1, 'The order was not removed');
  write('4.csv', order);
  // The folder follows the printer chosen in the window, while the saved file still names the
  // Argox.
  await nextLabel('Z1');
});

test('A design of 300 dots an inch has its true size on a printer of 203, and stays as it is', async () => {
  const { usb, nextLabel } = simulatedPrinters(zebra);
  const { app, data, get } = await startServers({ env: usb.env });
  const path = join(data, 'Product.tqc');
  // It was left on letter pages, which such a printer can't hold: it gets the label.
  const saved = JSON.parse(readFileSync(path, 'utf8'));
  saved.labelConfig.printerConfig.MOCK_MODE = 'MOCK_MODE_SHEET';
  writeFileSync(path, JSON.stringify(saved));
  // Read after the edit above, so that the last check shows whether the program has written to the
  // file.
  const file = readFileSync(path);
  const fields = { design: 'Product', rows: '1', printer: 'Zebra-USB-Z1', window: 'show' };
  expect(await print(get, fields)).toEqual({ success: true });
  // Both sizes are about 3 by 2 inches: 608 / 203 and 898 / 300 are close to 3, 408 / 203 and 603
  // / 300 close to 2. In inches the edges can therefore be compared directly.
  const printed = labelOn(await nextLabel('Z1'), 608, 408);
  const screen = await labelOnScreen(await app.design(), 898, 603);
  const [onPaper, onScreen] = [edgesOfLines(printed, 203), edgesOfLines(screen, 300)];
  // Seven lines with four edges each give 28 numbers. The loop compares the 24 of the first six
  // lines and allows 2.5 of the printer's dots, about 0.012 inch.
  expect(onPaper).toHaveLength(7 * 4);
  // Barcodes stand below the texts. Their modules are whole dots, which makes them a little smaller.
  for (let i = 0; i < 6 * 4; i++) expect(Math.abs(onPaper[i]! - onScreen[i]!)).toBeLessThan(2.5 / 203);

  const codes = await readBarcodesOf(pixelsOf(printed), printed.width, printed.height);
  // Sorted, so that the order in which the reader finds the codes doesn't matter.
  expect(codes.map(({ text }) => text).sort()).toEqual(['2001482001019', '2001482001019;H2716']);
  expect(readFileSync(path)).toEqual(file);
});

test('Rows and copies print as they were asked for, or not at all', async () => {
  const { usb } = simulatedPrinters(zebra);
  const { data, get } = await startServers({ env: usb.env });
  const path = join(data, 'Badge.tqc');
  const design = JSON.parse(readFileSync(path, 'utf8'));
  const [variable] = design.canvasRecord.variables;
  const twice = { js: 'context.result = context.data[context.row].BOXES * 2;' };
  // Both variables take their remaining fields from the design's first one. TWICE reads BOXES from
  // the row that is being printed, not from the value given here.
  design.canvasRecord.variables = [
    { ...variable, name: 'BOXES', value: '1' },
    { ...variable, name: 'TWICE', kind: 'SCRIPT', config: twice },
  ];
  design.labelConfig.printerConfig.PRINTER_COPIES = '{SCRIPT:TWICE}';
  const rows = ['1', '2', '3'].map((BOXES) => ({ BOXES }));
  Object.assign(design.dataImport, { header: ['BOXES'], data: rows, selectedRow: 0 });
  writeFileSync(path, JSON.stringify(design));

  // Gives the number of labels and the error. One transfer can stand for several copies, so the
  // copies named in each are added up.
  const printed = async (fields: Record<string, string>) => {
    const { error } = await print(get, { design: 'Badge', printer: 'Zebra-USB-Z1', ...fields });
    const labels = usb.takeTransfers('Z1').filter(({ bytes }) => bytes.includes('GW0,0,'));
    return [labels.reduce((sum, { bytes }) => sum + readEpl(bytes).copies, 0), error];
  };
  const noRows = [0, 'No matching rows'];
  // The rows hold 1, 2 and 3 boxes: TWICE gives 2 + 4 + 6 = 12 labels, BOXES 1 + 2 + 3 = 6. Row 3
  // once and row 1 twice, with 2 copies each, are 6 too. Rows outside 1 to 3, or a range that runs
  // backwards, match nothing. In the list, the entry with 0 boxes adds no label and no error: 2 +
  // 0 + 3 = 5.
  const cases: [Record<string, string>, unknown[]][] = [
    [{ rows: 'ALL', copies: '{SCRIPT:TWICE}' }, [12, undefined]],
    [{ rows: 'ALL', copies: '{BOXES}' }, [6, undefined]],
    [{ rows: '3, 1(x2)', copies: '2' }, [6, undefined]],
    [{ rows: '99' }, noRows],
    [{ rows: '3-2' }, noRows],
    [{ rows: '0' }, noRows],
    [{ variables: 'BOXES:4', copies: '{BOXES}' }, [4, undefined]],
    [{ variables: '[{BOXES:2},{BOXES:0},{BOXES:3}]', copies: '{BOXES}' }, [5, undefined]],
  ];
  // The fields stand on both sides, so that a failure shows which case it was.
  for (const [fields, expected] of cases) expect([fields, await printed(fields)]).toEqual([fields, expected]);
});

test("A program's document does not wait for a thousand labels that somebody prints on another printer", async () => {
  const { usb, nextLabel } = simulatedPrinters(argox);
  const { app, data, get } = await startServers({ env: usb.env });
  const path = join(data, 'Badge.tqc');
  const design = JSON.parse(readFileSync(path, 'utf8'));
  const rows = Array.from({ length: 1000 }, (_, i) => ({ BOXES: String(i) }));
  Object.assign(design.dataImport, { header: ['BOXES'], data: rows, selectedRow: 0 });
  writeFileSync(path, JSON.stringify({ ...design, printerId: 'Argox-USB-A1' }));
  const pdf = () => get('pdf', { design: 'Badge', rows: '1', window: 'show' });
  // One document is made ahead of the big print, so that the one timed below isn't the first.
  expect((await pdf()).status).toBe(200);
  const window = await app.design('Badge');
  await choosePrinter(window, 'Argox CP-3140');
  await window.fill('Data Rows', 'ALL');
  await window.press('Ctrl+P');
  // With the first label here the big print is surely under way, and only then does the clock
  // start.
  await nextLabel('A1');
  const asked = Date.now();
  expect((await pdf()).status).toBe(200);
  const waited = Date.now() - asked;
  // Labels remain and another one arrives after the document, so that didn't simply come once the
  // big print was over.
  await window.see('Labels Remaining');
  await nextLabel('A1');
  expect(waited).toBeLessThan(5000);
});

test("One label that can't be drawn is left out of a program's list, and the answer counts the others", async () => {
  const { usb } = simulatedPrinters(zebra);
  const { get } = await startServers({ env: usb.env });
  // The fault lies once in the middle and once at the end, where no good label follows it.
  for (const fault of [2, 4]) {
    // A code of 90 letters is too long for the barcode, while the other labels carry just their
    // number.
    const variables = [1, 2, 3, 4].map((label) => ({ TRACKING: label === fault ? 'x'.repeat(90) : label }));
    const fields = { design: 'A', variables: JSON.stringify(variables), printer: 'Zebra-USB-Z1' };
    const { error } = await print(get, fields);
    expect(error).toMatch(new RegExp(`^Label ${fault} of 4: The barcode .* 3 labels have come out$`));
    const labels = usb.takeTransfers('Z1').filter(({ bytes }) => bytes.includes('GW0,0,'));
    // Three in each round, because the first round's labels were used up when they were taken.
    expect(labels).toHaveLength(3);
  }
});

test('A label that waits for paper is told as waiting, holds up no other printer, and prints when there is some', async () => {
  const { usb, nextLabel } = simulatedPrinters(withoutPaper, zebra);
  const { app, data, env, get, mqttAddress, publish } = await startServers({ env: usb.env });
  const told = await followStatus(mqttAddress);
  // Bare names and single quotes, which strict JSON wouldn't allow, must be understood in such a
  // message.
  const order = (requestRef: string) =>
    publish('$TV/print', `{design:'A', rows:'1', printer:'Argox-USB-A1', requestRef:'${requestRef}'}`);
  // A status is either a text or an object. Only the texts are gathered, in the order they came,
  // so their number tells how often something was told.
  const texts = () => told.flatMap(({ status }) => (typeof status === 'string' ? [status] : []));
  await order('first');
  await until(async () => texts().length > 0, 'Not told that it waits');
  const design = await app.design('A');
  await design.see('Media out');
  expect(await print(get, { design: 'A', rows: '1', printer: 'Zebra-USB-Z1' })).toEqual({ success: true });
  await nextLabel('Z1');
  // The order for the Zebra goes over HTTP and finishes while the others wait. Its reference
  // begins with request-http, which keeps it out of this count.
  const isFinish = ({ requestRef, status }: Told) =>
    !requestRef?.startsWith('request-http') && (status as Values).lifecycle === 'PRINT_FINISH';
  const isFinished = () => told.some(isFinish);
  expect(isFinished()).toBe(false);
  // Each further order tries the printer again, and tells nothing new to those that wait.
  for (const requestRef of ['also', 'too']) await order(requestRef);
  await until(async () => texts().length >= 3, 'Not told that all wait');
  // Each order is told once that it waits, in the order of sending. A repeat for an earlier one
  // would show up here as an additional reference.
  expect(told.filter(({ status }) => typeof status === 'string').map(({ requestRef }) => requestRef)).toEqual(
    ['first', 'also', 'too'],
  );
  // The same printer, now with paper: all three orders must print without being sent again.
  usb.plugIn(argox);
  await nextLabel('A1');
  await until(async () => isFinished(), 'Not told that it has printed');
  await until(async () => told.filter(isFinish).length >= 3, 'Not all have printed');
  // Emptied in place, since new messages go on arriving in this very array and the functions above
  // read it. Counts begin at 0 again.
  told.length = 0;

  usb.plugIn(withoutPaper);
  await order('second');
  await until(async () => texts().length === 1, 'Not told that it waits');
  await design.click('Cancel');
  await until(
    async () => texts().length === 2,
    'Not told of the end',
    () => JSON.stringify(told),
  );
  const waiting = 'Media out. The labels wait in Tavrel.';
  expect(texts()).toEqual([waiting, 'The print was cancelled in Tavrel.']);

  // Who was told that nothing came out sends it again. The references of others begin anew.
  await order('third');
  await until(async () => texts().length === 3, 'Not told that it waits');
  app.process.kill('SIGTERM');
  await app.ended;
  // Texts 0 to 2 are the second order's wait, its cancellation and the third order's wait, so what
  // closing adds begins at 3.
  expect(texts().slice(3)).toEqual(['Tavrel was closed. None of its labels has come out.']);
  usb.plugIn(argox);
  // The same data and environment, so the new process works with what the first one has left.
  await startTavrel({ data, env });
  // Following fails until the new process has its broker ready. The error becomes null, which
  // makes the wait try again.
  const toldAgain = await until(() => followStatus(mqttAddress).catch(() => null), 'No MQTT broker');
  await order('third');
  await publish('$TV/print', "{design:'A', rows:'2', printer:'Argox-USB-A1', requestRef:'first'}");
  // Both references were used before the restart, and "first" even printed then. Two finishes show
  // that neither was turned away as a repeat.
  await until(async () => toldAgain.filter(isFinish).length === 2, 'Not both have printed');
  expect(toldAgain.flatMap(({ status }) => (typeof status === 'string' ? status : []))).toEqual([]);
});

/** The label that a printer prints in the middle of its head. */
const labelOn = ({ width: head, dots }: PrintedLabel, width: number, height: number): Dots => {
  // With a head of 832 dots, for example, a label of 608 has 112 before it. If the rest is odd,
  // the additional dot lies on the left.
  const left = Math.ceil((head - width) / 2);
  const data = new Uint8Array(width * height);
  for (let y = 0; y < height; y++)
    data.set(dots.subarray(y * head + left, y * head + left + width), y * width);
  return { width, height, data };
};

/** Top, bottom, left and right of each line of print, in inches. */
const edgesOfLines = ({ width, height, data }: Dots, dpi: number): number[] => {
  // These are views into the picture, not copies, so they must not be written to.
  const rows = Array.from({ length: height }, (_, y) => data.subarray(y * width, (y + 1) * width));
  const edges: number[] = [];
  // An empty row moves top to the row after it. A dark row followed by an empty one, or by the end
  // of the picture, closes the line. Dark rows 3 to 5 thus give top 3 and bottom 6: bottom and
  // right lie just behind the last dot.
  for (let top = 0, y = 0; y < height; y++) {
    if (!rows[y]!.includes(1)) top = y + 1;
    else if (!rows[y + 1]?.includes(1)) {
      const line = rows.slice(top, y + 1);
      const left = Math.min(...line.map((row) => row.indexOf(1)).filter((x) => x >= 0));
      const right = Math.max(...line.map((row) => row.lastIndexOf(1))) + 1;
      edges.push(...[top, y + 1, left, right].map((dots) => dots / dpi));
    }
  }
  return edges;
};

/**
 * Four bytes for each dot, so byte i belongs to dot i >> 2. The fourth is the opacity and stays
 * 255; the others are 0 for a dark dot and 255 for a light one.
 */
const pixelsOf = ({ data }: Dots): Uint8Array =>
  Uint8Array.from({ length: data.length * 4 }, (_, i) => (i % 4 === 3 || !data[i >> 2] ? 255 : 0));
