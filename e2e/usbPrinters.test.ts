/*
 * Runs the started program against simulated USB printers and checks the bytes that reach them,
 * along with what its windows, web answers and status messages say. A test passes `usb.env` to the
 * program, plugs printers in or out while it runs, and collects what arrived with `takeTransfers`.
 * The tests count on a transfer being handed over once, so code that polls has to keep what it
 * took. Plugging in a device whose serial is already there puts the same printer into another
 * state, such as hanging or short of room.
 */
import { createWriteStream, readFileSync, statSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { pipeline } from 'node:stream/promises';
import PDFDocument from 'pdfkit';
import { expect, test } from 'vitest';
import { readDymo } from '../src/drivers/testing/readers/dymo';
import { readEpl } from '../src/drivers/testing/readers/epl';
import type { PrintedLabel } from '../src/drivers/testing/readers/printedLabel';
import type { SimulatedUsb } from '../src/drivers/testing/simulatedUsb';
import { text, writeDesign } from './designs';
import { startTavrel, testFolder, until } from './helper';
import { labelOnScreen, printedPdfs, strayDots } from './printed';
import { followStatus, startServers } from './servers';
import { argox, rollo, simulatedUsb, withoutPaper } from './usb';

const [design, badge] = ['hello', 'Badge'].map((name) =>
  resolve(import.meta.dirname, `../examples/${name}.tqc`),
) as [string, string];

test('A USB printer is listed when it is plugged in, and prints what the window shows, to the dot', async () => {
  const usb = simulatedUsb();
  const app = await startTavrel({ args: [design], env: usb.env });
  const window = await app.design();
  await window.seeNot('Loading...');
  usb.plugIn(argox);
  await window.click('[aria-label=Printer]');
  await window.click('Argox CP-3140');
  await window.press('Ctrl+P');
  // `until` hands back the first truthy result, here the label that was read. A poll without a
  // picture gives undefined and leads to another try.
  const label = await until(async () => {
    const job = usb.takeTransfers('A1').find(({ bytes }) => bytes.includes('GW0,0,'));
    return job && readEpl(job.bytes);
  }, 'Nothing printed');
  // The first 788 × 300 = 236,400 entries are 300 whole rows only if the label that was read is
  // 788 dots wide. Another width would shift its rows against the screen.
  const screen = await labelOnScreen(window, 788, 300);
  // Behind the label follow the 25 dots that the printer leaves out before it begins.
  const printed = { width: label.width, height: 300, data: label.dots.subarray(0, 788 * 300) };
  expect(strayDots(printed, screen)).toBe(0);
});

test('A design that the program is started with goes to its printer, though that is still to be found', async () => {
  const usb = simulatedUsb(argox);
  usb.plugIn(rollo);
  const folder = testFolder();
  const path = join(folder, 'hello.tqc');
  const saved = JSON.parse(readFileSync(design, 'utf8'));
  // The copy names the Rollo by its id, which ends in the serial. The Argox is plugged in too, so
  // taking just any printer would not do.
  writeFileSync(path, JSON.stringify({ ...saved, printerId: 'Rollo-USB-R1' }));
  const app = await startTavrel({ args: [path], env: usb.env });
  const window = await app.design();
  const chosen = () =>
    window.evaluate(() => document.querySelector<HTMLInputElement>('[aria-label=Printer]')?.value);
  await until(async () => (await chosen())?.startsWith('ROLLO'), 'Not on its printer');
  await window.seeNot('Printer Not Found');
  await window.press('Ctrl+P');
  await until(async () => usb.takeTransfers('R1').length > 0, 'Nothing printed');

  usb.unplug('R1');
  await until(async () => (await chosen()) === 'Print Preview', 'Still on its printer');
  // The time is read before saving, since a later one is the sign that the file was written.
  // Without it the check below could read the old file and pass.
  const { mtimeMs } = statSync(path);
  await window.press('Ctrl+S');
  await until(async () => statSync(path).mtimeMs > mtimeMs, 'Not saved');
  expect(JSON.parse(readFileSync(path, 'utf8')).printerId).toBe('Rollo-USB-R1');
  usb.plugIn(rollo);
  await until(async () => (await chosen())?.startsWith('ROLLO'), 'Not on its printer again');
});

test('Without its printer a design prints on Print Preview at once, and the Print tab says so, until another one is chosen', async () => {
  const usb = simulatedUsb();
  const folder = testFolder();
  const path = join(folder, 'hello.tqc');
  const saved = JSON.parse(readFileSync(design, 'utf8'));
  writeFileSync(path, JSON.stringify({ ...saved, printerId: 'Argox-USB-A1' }));
  const app = await startTavrel({ args: [path], env: usb.env });
  const window = await app.design();
  await window.click('Dismiss');
  await window.seeNot('Loading...');
  await window.showTab('Print');
  const missing = 'Argox-USB-A1 is not connected. Print Preview prints in its place.';
  await window.see(missing);
  await window.press('Ctrl+P');
  await printedPdfs(app);

  // The same model with another serial has another id, `Argox-USB-A2`, so it is not the missing
  // printer and has to be chosen by hand.
  usb.plugIn({ ...argox, serial: 'A2' });
  await window.click('[aria-label=Printer]');
  await window.click('Argox CP-3140');
  await window.seeNot(missing);
  await window.press('Ctrl+P');
  await until(async () => usb.takeTransfers('A2').some(({ bytes }) => bytes.includes('GW0,0,')), 'No label');
  await window.press('Ctrl+S');
  const stored = () => JSON.parse(readFileSync(path, 'utf8'));
  await until(async () => stored().printerId === 'Argox-USB-A2', 'Not kept');
  expect(stored().printerName).toBe('Argox CP-3140');
});

test('Every new label goes to the only printer there is', async () => {
  const usb = simulatedUsb(argox);
  const app = await startTavrel({ env: usb.env });
  const home = await app.home();
  for (let i = 0; i < 2; i++) {
    // The windows of new labels share a title, so the new one is told by its id. In the second
    // round the set also holds the first label's window.
    const known = new Set((await app.openWindows()).map(({ targetId }) => targetId));
    await home.click('New Label');
    const design = await app.window('New Label', ({ targetId }) => !known.has(targetId));
    const chosen = () =>
      design.evaluate(() => document.querySelector<HTMLInputElement>('[aria-label=Printer]')?.value);
    await until(async () => (await chosen()) === 'Argox CP-3140', 'Not on the printer');
  }
});

test('A printer that hangs is marked, can be reset, and keeps nothing running after the end', async () => {
  const usb = simulatedUsb();
  const { app, window } = await startOnArgox(usb);
  usb.plugIn({ ...argox, state: 'hanging' });
  await window.click('Printer Not Responding');
  await window.see('Nickname');
  await window.click('Reset USB Communication');
  await window.seeNot('Printer Not Responding');

  usb.plugIn({ ...argox, state: 'frozen' });
  await until(async () => usb.isFrozen('A1'), 'Not frozen');
  // The log gives the process id of each worker that was started, including those that have ended
  // since, so the ids are checked against the running processes. They are collected before the
  // program ends and asked again afterwards, when none may be left.
  const workers = [...app.log('main.log').matchAll(/USB Worker \w+ \((\d+)\) started/g)];
  const running = () => workers.filter(([, pid]) => isRunning(Number(pid))).length;
  expect(running()).toBe(2);
  app.process.kill('SIGTERM');
  await app.ended;
  expect(running()).toBe(0);
});

test('A printer that stops in the middle of a label is named, holds up no other one, and Cancel works', async () => {
  const usb = simulatedUsb(argox);
  usb.plugIn(rollo);
  const app = await startTavrel({ args: [design, badge], env: usb.env });
  const window = await app.design('hello');
  await window.click('[aria-label=Printer]');
  await window.click('Argox CP-3140');
  await window.seeNot('Loading...');
  const other = await app.design('Badge');
  await other.click('[role=tab]:last-child');
  await other.click('[aria-label=Printer]');
  await other.click('ROLLO X1038');
  usb.plugIn({ ...argox, room: 5000 });
  await window.press('Ctrl+P');
  await window.see('Printing');
  expect(await window.shows('Complete')).toBe(false);
  await window.see('Reset USB Communication');
  await other.press('Ctrl+P');
  await until(async () => usb.takeTransfers('R1').length > 0, 'The other printer has to wait');
  await other.seeNot('Printing');
  await window.click('Cancel');
  await window.seeNot('Printing');

  usb.plugIn(argox);
  await window.press('Ctrl+P');
  // The bytes are gathered over all polls, as a label may come in several transfers with a command
  // split between two of them.
  const written: Buffer[] = [];
  await until(async () => {
    written.push(...usb.takeTransfers('A1').map(({ bytes }) => bytes));
    return printedLabels(Buffer.concat(written)) > 0;
  }, 'The next label was lost');
  await window.seeNot('Printing');
  // What came after the last poll is added once printing is over. A count of 2 would mean that the
  // cancelled label was printed after all.
  written.push(...usb.takeTransfers('A1').map(({ bytes }) => bytes));
  expect(printedLabels(Buffer.concat(written))).toBe(1);
});

test('Other programs print one design on several printers, also while one of these is stuck', async () => {
  const usb = simulatedUsb(argox);
  usb.plugIn(rollo);
  const { get } = await startServers({ env: usb.env });
  const answered: string[] = [];
  // A printer is noted after its answer has come, so `answered` holds the order in which the
  // requests ended, not the one in which they were sent.
  const print = async (printer: string) => {
    const response = await get('print', { design: 'A', rows: '1', printer });
    expect(await response.json()).toEqual({ success: true });
    answered.push(printer);
  };
  await print('Argox-USB-A1');
  usb.plugIn({ ...argox, room: 5000 });
  // What the first label sent is thrown away, so a transfer of 5000 bytes found below belongs to
  // the stuck one.
  usb.takeTransfers('A1');
  const stuck = print('Argox-USB-A1');
  await until(async () => usb.takeTransfers('A1').some(({ bytes }) => bytes.length === 5000), 'Not stuck');
  await Promise.all([print('Rollo-USB-R1'), print('Rollo-USB-R1')]);
  usb.plugIn(argox);
  await stuck;
  // The stuck request was sent second but must be answered last, after both labels on the Rollo.
  expect(answered).toEqual(['Argox-USB-A1', 'Rollo-USB-R1', 'Rollo-USB-R1', 'Argox-USB-A1']);
});

/** A design that prints on an Argox. */
const startOnArgox = async (usb: SimulatedUsb) => {
  usb.plugIn(argox);
  const app = await startTavrel({ args: [design], env: usb.env });
  const window = await app.design();
  await window.click('[aria-label=Printer]');
  await window.click('Argox CP-3140');
  return { app, window };
};

/** How often an Argox prints: what follows the head of a picture is its dots, whatever it was meant to be. */
const printedLabels = (written: Buffer): number => {
  // In latin1 each byte becomes one character, so positions in the text are byte counts.
  let text = written.toString('latin1');
  let commands = '';
  // The commands before a picture are kept and its dots skipped, so a P1 that happens to lie among
  // the dots is not counted. The two numbers in the head multiply to the length: `GW0,0,99,300,`
  // is followed by 99 × 300 = 29,700 bytes. If fewer have come, the slice is empty and the loop
  // ends, so a picture cut off at the end adds no label.
  for (let picture = /GW0,0,(\d+),(\d+),/.exec(text); picture; picture = /GW0,0,(\d+),(\d+),/.exec(text)) {
    commands += text.slice(0, picture.index);
    text = text.slice(picture.index + picture[0].length + Number(picture[1]) * Number(picture[2]));
  }
  return (commands + text).match(/\r\nP1\r\n/g)?.length ?? 0;
};

test('Of 30 copies none is missing and none comes twice when the cable is out after 9', async () => {
  const usb = simulatedUsb();
  const { window } = await startOnArgox(usb);
  await window.fill('Copies', '30');
  await window.press('Ctrl+P');
  const labels: boolean[] = [];
  // Takes what came since the last call, notes for each picture whether its transfer ends with the
  // print command, and returns the number of whole ones so far. A label that is cut off stays in
  // `labels` as false.
  const wholeLabels = () => {
    const pictures = usb.takeTransfers('A1').filter(({ bytes }) => bytes.includes('GW0,0,'));
    labels.push(...pictures.map(({ bytes }) => bytes.toString('latin1').endsWith('P1\r\n')));
    return labels.filter(Boolean).length;
  };
  await until(async () => wholeLabels() >= 9, 'Not 9 labels');
  usb.plugIn({ ...argox, room: 1000 });
  // The call has to stand on the left: it adds to `labels` before the length is read. The two
  // differ as soon as one label is not whole.
  await until(async () => wholeLabels() < labels.length, 'No label was cut off');
  usb.unplug('A1');
  await window.see('The printer is no longer connected');
  usb.plugIn(argox);
  await window.click('Resume');
  await window.seeNot('Printing');
  // The cut label has to come again, and no whole one may. If the cable were out after 12 whole
  // labels and a cut one, 18 would have to follow: 31 entries, 30 of them whole.
  expect(wholeLabels()).toBe(30);
});

test('A printer that the user may not use is named where the printers are listed', async () => {
  const usb = simulatedUsb();
  usb.plugIn({ ...argox, state: 'forbidden' });
  const app = await startTavrel({ env: usb.env });
  const home = await app.home();
  await home.see('sudo usermod -aG lp $USER');
  await home.drop('Tavrel', [design]);
  const window = await app.design();
  await window.click('[aria-label="No Thermal Printer"]');
  await window.see('your user may not use it');
  await window.press('Escape');
  await window.click('[aria-label=Printer]');
  await window.see('sudo usermod -aG lp $USER');
});

test('Where USB can not be used at all, the user is told once and Home says so', async () => {
  const app = await startTavrel({ env: simulatedUsb().envWithoutUsb });
  const home = await app.home();
  await home.see('USB Error');
  await home.press('Enter');
  await home.seeNot('USB Error');
  await home.see('USB Unavailable');
});

test('A PDF file that starts the program prints page by page, also after the printer was out of paper', async () => {
  const usb = simulatedUsb();
  usb.plugIn(withoutPaper);
  const pdf = join(usb.folder, 'two pages.pdf');
  // The page is 144 by 72 points, or 2 by 1 inches, which is 600 dots across at 300 an inch. The
  // first page's square covers dots 0 to 299 and the second's 300 to 599, so dots 100 and 500 of
  // the top row tell the pages apart.
  const document = new PDFDocument({ size: [144, 72] });
  document.rect(0, 0, 72, 72).fill().addPage().rect(72, 0, 72, 72).fill().end();
  await pipeline(document, createWriteStream(pdf));

  const app = await startTavrel({ args: [pdf], env: usb.env });
  const home = await app.home();
  await home.see('Media out');
  usb.plugIn(argox);
  const labels: PrintedLabel[] = [];
  // `count` is the total since the start, as `labels` keeps growing. A poll that finds more than
  // that is no success either.
  const see = (count: number) =>
    until(async () => {
      const jobs = usb.takeTransfers('A1').filter(({ bytes }) => bytes.includes('GW0,0,'));
      labels.push(...jobs.map(({ bytes }) => readEpl(bytes)));
      return labels.length === count;
    }, 'Not printed');
  await see(2);
  await home.seeNot('Printing has stopped');
  // "Print Last" prints the second page again.
  await home.press('Ctrl+L');
  await see(3);
  // The left half is black, then the right one.
  expect(labels.map(({ dots }) => [dots[100], dots[500]])).toEqual([
    [1, 0],
    [0, 1],
    [0, 1],
  ]);
});

const isRunning = (pid: number): boolean => {
  try {
    // Signal 0 is not delivered, it just checks that the process can be signalled. The call throws
    // if there is no such process, or if it belongs to another user, and both are taken as not
    // running.
    return process.kill(pid, 0);
  } catch {
    return false;
  }
};

test('A label with more on it than its printer reaches is told with what fits, and holds up none that comes later', async () => {
  const usb = simulatedUsb(rollo);
  const { app, data, get, mqttAddress, publish } = await startServers({ env: usb.env });
  const size = { widthMeasure: '6', heightMeasure: '1' };
  // In `B` the text on the right comes from a variable, so an empty ZIP leaves that side bare and
  // the label fits. In `Badge` it is fixed, so that design does not fit with any data.
  writeDesign(join(data, 'B.tqc'), [text('{CITY}', -800, 0), text('{ZIP}', 400, 0)], size);
  writeDesign(join(data, 'Badge.tqc'), [text('Left', -800, 0), text('Right', 400, 0)], size);
  const labels = () => usb.takeTransfers('R1').filter(({ bytes }) => bytes.includes('BITMAP')).length;
  const told = await followStatus(mqttAddress);
  const [near, far] = [
    { CITY: 'Ulm', ZIP: '' },
    { CITY: 'Ulm', ZIP: '89073' },
  ];
  // Publishes one job and waits for a status with PRINT_FINISH under its `requestRef`, which keeps
  // it apart from other jobs. The statuses that are plain strings are returned. A fault comes as
  // one of these, so a job that went well gives an empty list.
  const send = async (requestRef: string, variables: object) => {
    await publish(
      '$TV/print',
      JSON.stringify({ design: 'B', printer: 'Rollo-USB-R1', requestRef, variables }),
    );
    const isOver = ({ status }: { status: unknown }) => JSON.stringify(status).includes('PRINT_FINISH');
    await until(async () => told.some((one) => one.requestRef === requestRef && isOver(one)), 'No end');
    return told.filter((one) => one.requestRef === requestRef && typeof one.status === 'string');
  };
  const fault = 'This printer prints 100 mm';
  expect(await send('wide', [near, far, near])).toMatchObject([{ status: expect.stringContaining(fault) }]);
  expect(labels()).toBe(1);
  expect(await send('next', near)).toEqual([]);
  expect(labels()).toBe(1);

  const answer = await get('print', { design: 'Badge', rows: '1', printer: 'Rollo-USB-R1' });
  expect(await answer.json()).toEqual({ error: expect.stringContaining(fault) });
  const window = await app.design('Badge');
  await window.press('Ctrl+P');
  await window.see(fault);
  await window.click('Cancel');
  await window.seeNot(fault);
  expect(labels()).toBe(0);
});

test('A new text prints whole on a printer that leaves out an edge, and what lies there is told before', async () => {
  const answers = { '\x1bA\x02': '\x03' };
  const usb = simulatedUsb({
    serial: 'D1',
    vid: 0x0922,
    pid: 0x21,
    product: 'DYMO LabelWriter 450',
    answers,
  });
  const app = await startTavrel({ env: usb.env });
  const home = await app.home();
  await home.see('DYMO LabelWriter 450');
  await home.click('New Label');
  const label = await app.design('Untitled', 'Design');
  await label.click('Text');
  await label.see('[aria-label=Font]');
  await label.type('SHIP TO');
  await label.showTab('Print');
  await label.press('Ctrl+P');
  const { dots } = await until(async () => {
    const job = usb.takeTransfers('D1').find(({ bytes }) => bytes.length > 1000);
    return job && readDymo(job.bytes, 84);
  }, 'Nothing printed');
  // A row has 84 bytes, or 672 dots. A first black dot beyond index 672 means that the top row is
  // blank, so the text is not cut off there. An empty label gives -1 and fails too.
  expect(dots.findIndex(Boolean)).toBeGreaterThan(84 * 8);
  const note = 'This printer does not reach the top 5 mm of the label.';
  await label.seeNot(note);
  // It is an address label, which lies on its roll.
  await label.see('Change its direction on the Label tab.');

  await home.drop('Tavrel', [resolve(import.meta.dirname, '../examples/Deli label.tqc')]);
  const deli = await app.design('Deli', 'Design');
  await deli.press('Ctrl+A');
  // Moving everything up brings part of the design into the edge. Undo and redo then show that the
  // note follows the design and is not given just once.
  await deli.press('Shift+ArrowUp');
  await deli.showTab('Print');
  await deli.see(note);
  // As it comes, all of it prints.
  await deli.press('Ctrl+Z');
  await deli.seeNot(note);
  await deli.press('Ctrl+Y');
  await deli.see(note);
  await deli.click('Ignore DYMO Margin');
  await deli.seeNot(note);
});
