/*
 * Tests how windows and programs share the orders of a folder, through the same messages that a
 * window sends. The handlers are registered once and look up windows in a set that the tests
 * change, while each test gets its own folder. Other programs are imitated by rewriting the owner
 * in the shared file, so all of it runs in one process.
 */
import {
  appendFileSync,
  existsSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { dispatchMessage } from '../../messages/main/registry';
import type { RequestAnswer, RequestName, RequestPayload } from '../../messages/toMain';
import { type OrderFile, SHARED_ORDERS } from '../../model/orders';
import { requestCallbacks } from '../../remote/main/requestCallbacks';
import type { MainContext } from './mainContext';
import { registerOrders } from './orders';

const windows = new Set<string>();
let folder = '';

beforeAll(() => {
  // Both windows show the same design, so their claims on one file have the same key and compete.
  const windowOf = async (id: string) => (windows.has(id) ? { file: '/labels/Parcel.tqc' } : undefined);
  registerOrders({ windowManager: { windowOf } } as unknown as MainContext);
});
beforeEach(() => {
  for (const id of ['a', 'b']) windows.add(id);
  folder = mkdtempSync(join(tmpdir(), 'tavrel-orders-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
});

const ask = <N extends RequestName>(window: string, name: N, payload: RequestPayload<N>) =>
  dispatchMessage(name, payload, window) as Promise<RequestAnswer<N>>;
const claim = (window: string, order: OrderFile) => ask(window, 'claimOrder', order);

/**
 * Describes the file as it is now. A test that keeps an older description asks like a window that
 * hasn't noticed a change.
 */
const seen = (name = 'order.csv'): OrderFile => {
  const path = join(folder, name);
  const { size, mtimeMs, ctimeMs } = statSync(path);
  return { path, size, mtimeMs, ctimeMs };
};
const put = (text = 'City\nBonn\n'): OrderFile => {
  writeFileSync(join(folder, 'order.csv'), text);
  return seen();
};

/** Makes the last claim that of another program. */
const leaveTo = (program: string): void => {
  // Replaces the owner in all lines of the file, so earlier claims change hands too.
  const path = join(folder, SHARED_ORDERS);
  writeFileSync(path, readFileSync(path, 'utf8').replace(/"by":"[^"]*"/g, `"by":"${program}"`));
};
/**
 * Keeps this computer's name, since only there can a process id be checked, and names a process
 * that isn't running.
 */
const deadProgram = () => {
  const [, computer] = /"by":"(\S+)/.exec(readFileSync(join(folder, SHARED_ORDERS), 'utf8'))!;
  return `${computer} 99999999 ended w1`;
};

test('Of all who ask for an order at once one gets it, and nothing stays when it has printed', async () => {
  const order = put();
  const answers = await Promise.all(['a', 'b'].map((window) => claim(window, order)));
  // The winner may be either window; with two answers, `1 - at` is the other one.
  const at = answers.findIndex((answer) => answer.claim);
  expect(answers[1 - at]).toMatchObject({ claim: null, isElsewhere: true });
  const [owner, other] = at === 0 ? ['a', 'b'] : ['b', 'a'];
  // Each note answers a new id, which the next note must give as its claim.
  const printing = await ask(owner!, 'noteOrder', { order, claim: answers[at]!.claim!, state: 'printing' });
  const rows = { count: 1, hash: 7 };
  await ask(owner!, 'noteOrder', { order, claim: printing!, state: 'printed', rows });
  // The program ends before it has removed the file.
  expect(await ask(other!, 'pastOfOrders', [order])).toEqual(['printed']);
  // The line says printed and the file hasn't changed since, so nothing is left to claim.
  expect(await claim(other!, order)).toMatchObject({ claim: null, isElsewhere: false });
  // Another program writes on.
  appendFileSync(order.path, 'Kiel\n');
  // The owner still describes the shorter file, so its size no longer fits and the file with the
  // new row stays.
  await ask(owner!, 'removeOrder', order);
  expect(existsSync(order.path)).toBe(true);
  // The longer file has a key of its own but is the same file on disk, so the claim tells which
  // rows have already come out.
  expect(await claim(other!, seen())).toMatchObject({ claim: expect.any(String), printed: rows });
  // The description fits this time, but the order is only taken and not printed, so the file stays
  // again.
  await ask(other!, 'removeOrder', seen());
  expect(existsSync(order.path)).toBe(true);
  rmSync(order.path);
  // Once the file is gone, its lines are ended too, which should leave the folder empty.
  await ask(owner!, 'removeOrder', order);
  expect(readdirSync(folder)).toEqual([]);
});

test('What a killed program had is taken over while nothing of it has printed, and told otherwise', async () => {
  const order = put();
  const first = await claim('a', order);
  // The owner has ended and the order was only taken, so the other window gets it at once, without
  // a wait.
  leaveTo(deadProgram());
  const second = await claim('b', order);
  expect(second.claim).toEqual(expect.any(String));
  // The first one only hung.
  const late = { claim: first.claim!, state: 'printing', requestRef: 'late' } as const;
  // The last line now has the second claim's id, so the first claim is refused before its labels
  // print.
  expect(await ask('a', 'noteOrder', { order, ...late })).toBe(null);
  const gone = { ...order, path: join(folder, 'gone', 'order.csv') };
  // When the folder can't be reached, the note fails and the print that was begun for it is ended
  // as well.
  await expect(ask('a', 'noteOrder', { order: gone, ...late })).rejects.toThrow('who prints the orders');
  expect(requestCallbacks.get('late')).toBe(undefined);
  await ask('b', 'noteOrder', { order, claim: second.claim!, state: 'printing' });
  leaveTo(deadProgram());
  // Printing had begun, so labels may be out. The first to ask is told of the doubt and the order
  // is marked as stopped; after that there is nothing left to claim.
  expect(await claim('a', order)).toMatchObject({ claim: null, isInDoubt: true });
  expect(await claim('a', order)).toMatchObject({ claim: null, isInDoubt: false, isElsewhere: false });
  // Whoever has read it puts the file there anew.
  const anew = await claim('a', { ...order, ctimeMs: order.ctimeMs + 1 });
  await ask('a', 'noteOrder', { order, claim: anew.claim!, state: 'printing' });
  leaveTo(deadProgram());
  // Asking also marks the broken order as stopped, so the doubt is told once. No request was noted
  // with it, hence `new` afterwards and not `stopped`.
  expect(await ask('a', 'pastOfOrders', [order])).toEqual(['in doubt']);
  expect(await ask('a', 'pastOfOrders', [order])).toEqual(['new']);
  // Or writes it again where it lies.
  expect(await claim('a', put('City\nUlm\n'))).toMatchObject({ claim: expect.any(String) });
});

test('What the end of a program cut off goes on once, and counts on when it is cut off again', async () => {
  const order = put();
  const { claim: first } = await claim('a', order);
  // The noted `requestRef` is what lets the outcome be looked up after the program has ended.
  await ask('a', 'noteOrder', { order, claim: first!, state: 'printing', requestRef: 'first' });
  leaveTo(deadProgram());
  expect(await ask('a', 'pastOfOrders', [order])).toEqual(['in doubt']);
  expect(await ask('a', 'outcomeOfOrder', order)).toMatchObject({ labelsOut: [0] });
  // At the next start, too, as long as the file lies there.
  expect(await ask('a', 'pastOfOrders', [order])).toEqual(['stopped']);
  // An unchanged file that was stopped is normally refused; `labelsOut` marks the claim as going
  // on from there.
  const rest = { ...order, labelsOut: 3 };
  const { claim: second } = await claim('a', rest);
  // The order is taken again by now, no longer stopped, so the second window can't go on with it
  // too.
  expect(await claim('b', rest)).toMatchObject({ claim: null, isElsewhere: true });
  await ask('a', 'noteOrder', { order, claim: second!, state: 'printing', requestRef: 'second' });
  // The 3 was stored with the claim and is carried along by the note, so a second break counts
  // from there.
  expect(await ask('a', 'outcomeOfOrder', order)).toEqual({
    text: '3 labels have come out',
    labelsOut: [3],
  });
});

test('What another system has announced prints after a restart, unless something of it has printed', async () => {
  const order = put();
  writeFileSync(join(folder, '.tavrel-announced'), JSON.stringify({ files: ['order.csv'] }));
  const past = () => ask('a', 'pastOfOrders', [order]);
  expect(await past()).toEqual(['announced']);
  await claim('a', order);
  leaveTo(deadProgram());
  // A claim alone has printed nothing, so the announcement still holds when its program ends.
  expect(await past()).toEqual(['announced']);
  const { claim: taken } = await claim('a', order);
  await ask('a', 'noteOrder', { order, claim: taken!, state: 'printing' });
  leaveTo(deadProgram());
  // After printing has begun the announcement no longer counts: first comes the doubt, then `new`.
  expect(await past()).toEqual(['in doubt']);
  expect(await past()).toEqual(['new']);
});

test('What lay in the folder when the user chose it stays his own file, also when he saves it again', async () => {
  const own = put();
  await ask('a', 'keepOwnFiles', [own]);
  // Size and time change with the save, but a kept file is recognised by its name alone.
  const saved = put('City\nBonn\nKiel\n');
  writeFileSync(join(folder, 'other.csv'), 'City\nUlm\n');
  expect(await ask('a', 'pastOfOrders', [saved, seen('other.csv')])).toEqual(['kept', 'new']);
});

test('An order of another computer is taken over when that says nothing for long, and of a closed window at once', async () => {
  const order = put();
  await claim('a', order);
  // Nobody can tell from here whether a program on another computer still runs, so only the time
  // since its line was first seen decides.
  leaveTo('faraway 1 program w1');
  const { now } = performance;
  let passed = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => now.call(performance) + passed);
  onTestFinished(() => void vi.restoreAllMocks());
  // The first question starts the wait. After 20 s the order is still the other's; after 40 s the
  // limit of 30 s has passed.
  for (const [ms, isTaken] of [
    [0, false],
    [20_000, false],
    [20_000, true],
  ] as const) {
    passed += ms;
    expect((await claim('a', order)).claim !== null).toBe(isTaken);
  }
  // Window `a` has the order now and is open, so `b` must wait; once `a` is closed, its claim
  // counts as ended without any delay.
  expect((await claim('b', order)).claim).toBe(null);
  windows.delete('a');
  expect((await claim('b', order)).claim).not.toBe(null);
});
