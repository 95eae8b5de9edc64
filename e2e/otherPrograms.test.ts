/*
 * Sends print commands as other programs do, over HTTP, MQTT, links and batch files, and checks
 * the label, the error text, the windows and the logs that follow. Most tests start the program
 * with its servers through startServers and compare answers with each other, such as the label
 * before and after a change. A further start with the same data folder passes its arguments to the
 * running program and ends, which is how a test opens a design there as a person would.
 */
import { copyFileSync, mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import type { Values } from '../src/lib/values';
import { startTavrel, Tavrel, testFolder, until } from './helper';
import { barcodesOf } from './printed';
import { followStatus, startServers, type Told } from './servers';

// What curl and mosquitto_pub get for their requests: the right label or a true answer.

test('Values that can not be read print nothing, by whatever way they come', async () => {
  const { curl } = await startServers();
  // Shared by several answers: the beginning of the message matters, not what follows it.
  const unreadable = expect.stringContaining('The variables can not be read. Texts stand in quotes');
  const json = ['-H', 'Content-Type: application/json', '-d'];
  const answers: [string, string[], object][] = [
    ['print?design=A&variables=NAME:Ann', [], { error: unreadable }],
    ['pdf?design=A&variables=NAME:Ann', [], { error: unreadable }],
    ['pdf', [...json, '{"design":"A","variables":["Ann"]}'], { error: unreadable }],
    [
      'print',
      [...json, '{"design":"A","variables":{"NAME":{"first":"Ann"}}}'],
      { error: 'The value of NAME is neither a text nor a number.' },
    ],
  ];
  // The whole answer is compared, so nothing may stand beside the error.
  for (const [path, args, answer] of answers) expect(JSON.parse(await curl(path, ...args))).toEqual(answer);
});

test('A label whose barcode can not hold its text, or whose date does not exist, is refused in words', async () => {
  const { curl } = await startServers();
  const bestBefore = (date: string) => curl(`print?design=Product&variables={BEST_BEFORE:'${date}'}`);
  expect(JSON.parse(await bestBefore('31.02.2027')).error).toContain(
    'BEST_BEFORE: "31.02.2027" is no day of the calendar.',
  );
  // A PNG file begins with one byte that is no letter, followed by "PNG"; characters 1 to 3 tell a
  // picture from an error in JSON.
  expect((await bestBefore('28.02.2027')).slice(1, 4)).toBe('PNG');
  // The escaped bytes are the euro sign in UTF-8, which Code 128 has no character for. The plain
  // "4711" below shows that the same field works otherwise.
  const refused = JSON.parse(await curl("print?design=A&variables={TRACKING:'4%E2%82%AC'}"));
  expect(refused.error).toContain(
    "The barcode (Code 128) can not be drawn: Code 128 can't hold the character",
  );
  expect((await curl("print?design=A&variables={TRACKING:'4711'}")).slice(1, 4)).toBe('PNG');
});

test('The status topic tells why a command printed nothing, with its reference', async () => {
  const { app, mqttAddress, publish } = await startServers();
  // Listens before the first command is sent, so that no status is missed.
  const told = await followStatus(mqttAddress);
  const faults: [string, string, string][] = [
    ['print', "{design:'A', variables:'NAME:Ann', requestRef:'text'}", 'The variables can not be read.'],
    ['print', "{design:'A', rows:'CITY=Nowhere', requestRef:'rows'}", 'No matching rows'],
    ['print', "{design:'A', rows:'1', printer:'Gone', requestRef:'printer'}", 'Printer Gone not found'],
    ['print', "{design:'Cut', rows:'1', requestRef:'damaged'}", 'File Could Not Be Opened'],
    ['url', 'tavrel://print?design=No&requestRef=unknown', 'Design "No" not found.'],
    ['url', 'tavrel://print?design=A&variables=NAME:Ann', 'The command can not be read'],
    ['url', `tavrel://print?${'a&'.repeat(30_000)}`, 'design required'],
  ];
  for (const [topic, message, fault] of faults) {
    await publish(`$TV/${topic}`, message);
    // Finds the reference in both notations, requestRef:'text' and requestRef=unknown. The last
    // two links have none, so their status must come without one as well.
    const reference = /requestRef[:=]'?(\w+)/.exec(message)?.[1];
    const isTold = ({ requestRef, status }: Told) =>
      requestRef === reference && typeof status === 'string' && status.startsWith(fault);
    await until(async () => told.some(isTold), `Not told: ${fault}`);
  }
  expect(app.log('main.log')).not.toContain('mock saved PDF');
  // Nobody at this computer has to close a box for that.
  for (const { targetId } of await app.openWindows()) {
    const window = await app.window('it', (info) => info.targetId === targetId);
    expect(await window.shows('File Could Not Be Opened')).toBe(false);
  }
});

test('A link and the lines of a batch file that print nothing tell it in one box at a time', async () => {
  const folder = testFolder();
  copyFileSync(resolve(import.meta.dirname, '../examples/Shipping label.tqc'), join(folder, 'near.tqc'));
  const link = (fields: string) => `tavrel://print?file=near.tqc&${fields}`;
  // The two lines fail for different reasons, and both texts must turn up in the window of the one
  // design. Its name is relative to the folder of the batch file.
  writeFileSync(join(folder, 'list.tqb'), ['rows=CITY=Nowhere', 'printer=Gone'].map(link).join('\n'));
  const app = await startTavrel({ args: [join(folder, 'list.tqb')] });
  const design = await app.design('near');
  await design.see('Printing Error');
  await design.see('near.tqc: No matching rows');
  await design.see('Printer Gone not found');
});

test("A request shows pictures from the design's folder, and no other file of this computer", async () => {
  const { data, curl } = await startServers();
  const picture = resolve(import.meta.dirname, '../docs/design-window.png');
  mkdirSync(join(data, 'faces'));
  copyFileSync(picture, join(data, 'faces/Ann.png'));
  // One link leads out of the design's folder and the other to a folder within it. Where the link
  // ends decides, not where it lies.
  symlinkSync(picture, join(data, 'link.png'));
  symlinkSync(join(data, 'faces'), join(data, 'people'));
  const badgeWith = (photo: string) => curl(`print?design=Badge&variables={PHOTO:'${encodeURI(photo)}'}`);
  // The label for a missing picture is the measure for the refusals below: a picture that is not
  // shown must give exactly this answer.
  const placeholder = await badgeWith('gone.png');
  const face = await badgeWith('faces/Ann.png');
  // Without this difference the comparisons that follow would prove nothing.
  expect(face).not.toBe(placeholder);
  expect(await badgeWith(join(data, 'faces/Ann.png'))).toBe(face);
  expect(await badgeWith('people/Ann.png')).toBe(face);
  expect(await badgeWith(picture)).toBe(placeholder);
  expect(await badgeWith('link.png')).toBe(placeholder);
  expect(await badgeWith(`faces/../../${picture}`)).toBe(placeholder);
});

test('Requests leave the window in which somebody works, and open few others', async () => {
  const designs = Object.fromEntries(['D1', 'D2', 'D3', 'D4', 'D5', 'D6'].map((name) => [name, 'hello']));
  const { app, data, curl } = await startServers({ designs });
  const look = (name: string) => curl(`print?design=${name}&rows=1`);
  // All six are asked for at once, one more than the five design windows that remain in the end.
  const labels = await Promise.all(Object.keys(designs).map(look));
  const openDesigns = async () => (await app.openWindows()).filter(({ url }) => !url.includes('#/home'));
  await until(async () => (await openDesigns()).length === 5, 'Not five windows');
  // The six files are copies of one design, so a set of their labels has a single member.
  expect(new Set(labels).size).toBe(1);

  await new Tavrel({ data, args: [join(data, 'D2.tqc')] }).ended;
  const design = await app.design('D2');
  // A changed field makes this the window in which somebody works.
  await design.fill('Copies', '3');
  const state = async () => {
    // Looked up by its title each time, so the state belongs to the window that shows D2 now.
    const { targetId } = (await openDesigns()).find(({ title }) => title.includes('D2'))!;
    return app.send<{ bounds: object }>('Browser.getWindowForTarget', { targetId });
  };
  expect((await state()).bounds).toMatchObject({ windowState: 'normal' });
  await look('D2');
  expect((await state()).bounds).toMatchObject({ windowState: 'normal' });
  // Only a request that asks for it may minimize the window; the plain one before left it as it
  // was.
  await look('D2&window=hide');
  expect((await state()).bounds).toMatchObject({ windowState: 'minimized' });
}, 120_000);

test('What somebody tries in the open design prints for other programs once it is saved', async () => {
  const { app, data, get } = await startServers();
  const look = async (design: string) =>
    Buffer.from(
      await (await get('print', { design, variables: "{NAME:'Ann',BIN:'A',ORDER:1}" })).arrayBuffer(),
    );
  const label = await look('A');
  await new Tavrel({ data, args: [join(data, 'A.tqc')] }).ended;
  const design = await app.design('A', 'Design');
  for (const key of ['Ctrl+A', 'Delete']) await design.press(key);
  // Waits until the program has heard of the unsaved change. An earlier request could give the old
  // label merely because nothing was deleted yet.
  await until(
    async () => app.messages.some(({ payload }) => (payload as Values | null)?.unsaved),
    'Nothing was deleted',
  );
  expect(label.equals(await look('A'))).toBe(true);
  await design.press('Ctrl+S');
  // Saving takes a moment, so the label is asked for again until it differs.
  await until(async () => !label.equals(await look('A')), 'The saved design does not print');
});

test('A request waits for the labels that a person prints in the same window', async () => {
  const { app, data, get } = await startServers();
  expect(await new Tavrel({ data, args: [join(data, 'A.tqc')] }).ended).toBe(0);
  const design = await app.design('A');
  // The rows 1 to 4, written 25 times, make a hundred rows: enough for the print to be still
  // running when the request comes.
  await design.fill('Data Rows', Array(25).fill('1-4').join());
  await design.click('Print');
  // The request may only be sent once the person's print is on its way, or there would be nothing
  // to wait for.
  await design.see('Labels Remaining');
  expect(await barcodesOf(await get('print', { design: 'A', variables: "BIN:'Z',ORDER:1" }))).toContain(
    'Z-1',
  );
});

test('What other programs print stays out of the logs, and no name writes a line of its own there', async () => {
  const { app, data, mqttAddress, curl, publish } = await startServers();
  const told = await followStatus(mqttAddress);
  const variables = '{"NAME":"Zyxwvut"}';
  // The escaped character is a line break. Written to the log as it is, this name would start a
  // line with "forged line", which the filter at the end looks for.
  const forged = 'x%0Aforged%20line';
  await curl(`print?design=A&variables=${variables}`);
  await curl('print?design=A&rows=CITY=Zyxwvut');
  expect(await curl(`print?design=A&rows=1&printer=${forged}`)).toContain('not found');
  await publish('$TV/print', `{design:'A', variables:${variables}, requestRef:'last'}`);
  await publish('$TV/url', 'tavrel://integration/client/Zyxwvut');
  // The last command over MQTT carries a reference, by which its end is recognized.
  const isDone = ({ requestRef, status }: Told) =>
    requestRef === 'last' && (status as Values).lifecycle === 'PRINT_FINISH';
  await until(async () => told.some(isDone), 'Not printed');
  // The quote is left open on purpose: a link that can not be read must not have its text logged
  // either.
  await new Tavrel({ data, args: [`tavrel://print?file=A.tqc&variables=NAME:'Zyxwvut`] }).ended;
  // The logs are read only after this link has been dealt with, or they would be searched too
  // early.
  await until(async () => app.log('main.log').includes('Invalid Tavrel print URL'), 'No invalid link');
  const lines = [...app.log('main.log').split('\n'), ...app.log('renderer.log').split('\n')];
  expect(lines.filter((line) => line.includes('Zyxwvut') || line.startsWith('forged'))).toEqual([]);
});

test('A port that is taken at the start is told in a box and on Home, and had as soon as it is free', async () => {
  const other = createServer((socket) => socket.destroy());
  // Port 0 lets the system choose a free one, which the program is then told to use while it is
  // taken.
  await new Promise<void>((done) => other.listen(0, done));
  const { port } = other.address() as AddressInfo;
  const data = testFolder();
  writeFileSync(join(data, 'Settings'), JSON.stringify({ httpEnabled: true }));
  const example = resolve(import.meta.dirname, '../examples/hello.tqc');
  const app = await startTavrel({ data, args: [example], env: { TAVREL_HTTP_PORT: String(port) } });
  const design = await app.design('hello', null);
  await design.see('HTTP Error');
  await design.press('Enter');
  await design.seeNot('HTTP Error');
  // A second start without a file brings up Home in the running program.
  await new Tavrel({ data }).ended;
  const home = await app.home();
  await home.see('HTTP Error');
  await new Promise((done) => other.close(done));
  await home.seeNot('HTTP Error');
  // The other server cut each connection, so any status at all shows that the program has the port
  // now; 400 is its answer to a request that names no design.
  expect((await fetch(`http://localhost:${port}/api/v1/print`)).status).toBe(400);
});

test('A batch file of 300 missing designs tells it in a box or two, and one of many designs opens a few at a time', async () => {
  const folder = testFolder();
  const list = join(folder, 'list.tqb');
  const lines = Array.from({ length: 300 }, (_, number) => `tavrel://print?file=gone${number}.tqc`);
  writeFileSync(list, lines.join('\n'));
  const app = await startTavrel({ args: [list] });
  const box = await app.window('the message', ({ url }) => url.includes('/message'));
  // 300 files less 292 leaves eight that are not summed up.
  await box.see('and 292 more');
  expect(await app.openWindows()).toHaveLength(1);
  // Not awaited, and its failure ignored: Enter closes the last window, and the program may be
  // gone before it answers.
  box.press('Enter').catch(() => {});
  expect(await app.ended).toBe(0);
});

test('A batch file of many designs prints them all, and leaves few windows', async () => {
  const folder = testFolder();
  const names = Array.from({ length: 8 }, (_, number) => `${number}.tqc`);
  for (const name of names)
    copyFileSync(resolve(import.meta.dirname, '../examples/hello.tqc'), join(folder, name));
  const list = join(folder, 'list.tqb');
  writeFileSync(list, names.map((name) => `tavrel://print?file=${name}&window=show`).join('\n'));
  const app = await startTavrel({ args: [list] });
  // Before the first print there is no match, and undefined equals no number, so the poll goes on.
  const printed = async () => app.log('main.log').match(/mock saved PDF/g)?.length === names.length;
  await expect.poll(printed, { timeout: 90_000 }).toBe(true);
  const states = (await app.openWindows()).map(async ({ targetId }) => {
    const { bounds } = await app.send<{ bounds: { windowState: string } }>('Browser.getWindowForTarget', {
      targetId,
    });
    return bounds.windowState;
  });
  // Each of the eight lines asks for a visible window, yet only five may stay open at normal size.
  expect((await Promise.all(states)).filter((state) => state === 'normal')).toHaveLength(5);
}, 120_000);
