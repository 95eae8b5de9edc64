/*
 * Drives the program from outside and checks both the answer that the caller gets and the label
 * that results. HTTP requests are judged by their status, JSON or picture, MQTT commands by the
 * steps published about them, and links and batch files by the program's log. The tests with
 * servers use the pinned copies of the examples from startServers; the link tests pass their file
 * as a start argument instead.
 */
import { copyFileSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import type { Values } from '../src/lib/values';
import { startTavrel, testFolder, until } from './helper';
import { barcodesOf } from './printed';
import { followStatus, startServers } from './servers';

// Other programs print: over HTTP and MQTT, by links and batch files.

test('Of many requests at once each gets its own label', async () => {
  // Odd numbers go to A and even ones to B, and the barcode repeats both values: request 7 must
  // get A-7. Requests that shared variables or a window would show another's number.
  const { get } = await startServers();
  const answers = Array.from({ length: 40 }, async (_, number) => {
    const design = number % 2 ? 'A' : 'B';
    const response = await get('print', { design, variables: `BIN:'${design}',ORDER:${number}` });
    expect(await barcodesOf(response)).toContain(`${design}-${number}`);
  });
  await Promise.all(answers);
});

test('What a request asks for is told truthfully, and a failure changes nothing', async () => {
  const { app, data, get } = await startServers();
  const rows = { design: 'A', rows: 'ALL' };
  const pdf = await get('pdf', rows);
  // latin1 turns each byte into one character, so the binary parts can't upset the search, and the
  // s flag lets the dot run across line ends. Four pages mean that ALL took each row of the table.
  expect(Buffer.from(await pdf.arrayBuffer()).toString('latin1')).toMatch(/^%PDF.*\/Count 4\b/s);

  const turned = await get('print', { ...rows, rotate: 'true' });
  // The upright label is 812 dots wide, 4 inches at 203 dpi; turned, its 6 inches make 1218.
  expect(PNG.sync.read(Buffer.from(await turned.arrayBuffer())).width).toBe(1218);
  // Each entry is laid over the fields for all rows, and its own values win. Two of the failing
  // ones also ask for a rotation, which must not stick to the design: the plain print after the
  // loop has to be 812 wide again.
  const faults: [Record<string, string>, number, object][] = [
    [{ printer: 'system-Gone', rotate: 'true', tuneX: '9' }, 500, { error: 'Printer not found' }],
    [{ printer: 'Gone', rotate: 'true' }, 500, { error: 'Printer Gone not found' }],
    [{ rows: 'CITY=Nowhere' }, 500, { error: 'No matching rows' }],
    [{ copies: '{NOTHING}' }, 500, { error: 'Nothing to print: the number of copies is "{NOTHING}"' }],
    [{ design: 'Cut' }, 500, { error: `File Could Not Be Opened: ${join(data, 'Cut.tqc')}` }],
    [{ printer: 'Preview' }, 200, { success: true }],
  ];
  for (const [fields, status, body] of faults) {
    const response = await get('print', { ...rows, ...fields });
    expect([response.status, await response.json()]).toEqual([status, body]);
  }
  const upright = await get('print', rows);
  expect(PNG.sync.read(Buffer.from(await upright.arrayBuffer())).width).toBe(812);

  // A window that the user closes takes its commands along.
  const design = await app.design('A');
  // The prints above have left startPrintJob messages too; only those behind this mark tell that
  // the new print has begun.
  const { length } = app.messages;
  // 400 records keep the print going long enough to close the window in the middle. The request is
  // left open on purpose, because its answer comes only after the cancelling.
  const lost = get('pdf', { design: 'A', variables: `[${"{NAME:'Ann'},".repeat(400)}]` });
  const isPrinting = () => app.messages.slice(length).some(({ name }) => name === 'startPrintJob');
  await until(async () => isPrinting(), 'No print begins');
  await design.clickClose();
  // It may be gone before it has answered the click.
  void design.click('Cancel Printing').catch(() => {});
  expect(await (await lost).json()).toEqual({ error: 'The print was cancelled in Tavrel.' });
});

test('A design that was saved on another computer prints as it is now', async () => {
  const { data, get } = await startServers();
  const print = async () => barcodesOf(await get('print', { design: 'A', variables: "BIN:'A',ORDER:1" }));
  expect(await print()).toContain('A-1');
  const path = join(data, 'A.tqc');
  // Changing the sign between the two values makes the barcode itself show which state of the file
  // was printed.
  const theirs = readFileSync(path, 'utf8').replaceAll('{BIN}-{ORDER}', '{BIN}+{ORDER}');
  // Half of it has arrived.
  writeFileSync(path, theirs.slice(0, 5000));
  // Both writes happen before the next request, so a program that held on to the first half would
  // fail to print or still give A-1.
  writeFileSync(path, theirs);
  expect(await print()).toContain('A+1');
});

test('An MQTT message prints, and its steps can be followed', async () => {
  const { app, mqttAddress, publish } = await startServers();
  // Subscribed before the message is published, otherwise the first steps could be missed.
  const told = await followStatus(mqttAddress);
  // The message has bare keys and single quotes, which strict JSON forbids, so the looser notation
  // is covered as well.
  await publish('$TV/print', "{design: 'A', rows: '1', requestRef: 'own', window: 'hide'}");
  const expected = ['handlePayload', 'CMD_RECEIVED', 'PRINT_START', 'PRINT_FINISH'];
  const steps = () =>
    told
      .filter(({ requestRef }) => requestRef === 'own')
      .map(({ status }) => (status as Values).lifecycle ?? Object.keys(status as Values)[0]);
  await until(async () => steps().length >= expected.length, 'Not all steps');
  // The wait accepts more steps than expected; this comparison then fails on an extra or misplaced
  // one.
  expect(steps()).toEqual(expected);
  const received = told.find(({ status }) => (status as Values).lifecycle === 'CMD_RECEIVED')!;
  expect((received.status as Values).message).toMatchObject({ rows: '1', window: 'hide' });
  await until(async () => app.log('main.log').includes('mock saved PDF'), 'Nothing printed');
});

test('A link prints, and a batch file stops at its first fault', async () => {
  const folder = testFolder();
  copyFileSync(resolve(import.meta.dirname, '../examples/Shipping label.tqc'), join(folder, 'near.tqc'));
  const list = join(folder, 'list.tqb');
  writeFileSync(list, 'tavrel://print?file=near.tqc\n\nhello\ntavrel://print?file=near.tqc\n');
  const app = await startTavrel({ args: [list] });
  // The design's window shows the message when it is there in time; else that has one of its own.
  const isTold = async () => {
    for (const { targetId } of await app.openWindows()) {
      // One may close while it is asked.
      const isShown = app
        .window('it', (info) => info.targetId === targetId)
        .then((window) => window.shows('Unsupported URI on line 3.'));
      // A window that has vanished meanwhile counts as one without the message, and the search
      // goes on with the next.
      if (await isShown.catch(() => false)) return true;
    }
    return false;
  };
  await until(isTold, 'Not told');
  await until(async () => app.log('main.log').includes('mock saved PDF'), 'Nothing printed');
  expect(app.log('main.log').match(/queuePayload/g)).toHaveLength(1);
});

test('A design prints as soon as it was saved by the button in its window', async () => {
  const { app, data, get } = await startServers();
  const path = join(data, 'Badge.tqc');
  // The path stays among the pinned designs while its file is gone, so saving under the same name
  // is what makes Badge printable again.
  rmSync(path);
  await (await app.home()).click('New Label');
  const design = await app.design('Untitled');
  await design.seeNot('Loading...');
  await design.click('[aria-label="Save Design File"]');
  await design.fill('Name', path);
  await design.press('Enter');
  // The new window title shows that the save is through; a request sent earlier could find no
  // file.
  await app.design('Badge');
  expect((await get('print', { design: 'Badge', rows: 'ALL' })).status).toBe(200);
  expect(app.log('renderer.log')).not.toContain('hasSettledDocumentLoad');
});

test('A template prints by a link', async () => {
  const folder = testFolder();
  const template = join(folder, 'near.tqt');
  // The content is that of an ordinary design; only the extension makes it a template.
  copyFileSync(resolve(import.meta.dirname, '../examples/hello.tqc'), template);
  const app = await startTavrel({ args: [`tavrel://print?file=${template}`] });
  await until(async () => app.log('main.log').includes('mock saved PDF'), 'Nothing printed');
  expect(app.log('renderer.log')).not.toContain('remote command failed');
});
