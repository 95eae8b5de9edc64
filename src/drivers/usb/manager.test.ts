/*
 * Drives the USB manager, mostly through the calls of access, with real worker processes and
 * simulated devices. Plugging in a serial again rewrites the device's file, which a running worker
 * reads at its next transfer. Apart from two managers that one test makes for itself, the tests
 * share a single one, so they use different serials, and the test that shuts it down must stay
 * last. Intervals are faked in this process, so the time limit of a call passes only when a test
 * advances it, while the workers run in real time.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { wait } from '../../lib/promises';
import type { SimulatedDevice } from '../testing/simulatedUsb';
import { startSimulatedUsb } from '../testing/usbWorkers';
import {
  findByVendorIdPromise,
  findByVendorIdsPromise,
  read,
  write,
  writeAndRead,
  writeUndisturbed,
} from './access';
import type { UsbDeviceRecord } from './deviceRecord';
import { USBManager } from './manager';

/**
 * The spy is kept because workerOf finds process ids in what was logged.
 */
const info = vi.spyOn(console, 'info').mockImplementation(() => {});
vi.spyOn(console, 'warn').mockImplementation(() => {});

const usb = startSimulatedUsb();
const manager = USBManager.getInstance();

const VENDOR = 0x1234;
const QUESTION = Buffer.from('?');

/** Attaches a device that answers every question, and finds it. */
const plugIn = async (serial: string, state?: SimulatedDevice['state']): Promise<UsbDeviceRecord> => {
  // JSON leaves out an undefined state, so plugging in again without one ends an earlier hang; a
  // limit on room goes the same way.
  usb.plugIn({ serial, vid: VENDOR, pid: 1, product: 'Printer', answers: { '?': `I am ${serial}` }, state });
  // Devices of earlier tests may still be attached under this vendor, hence the choice by serial.
  return (await findByVendorIdPromise(VENDOR)).find((device) => device.serial === serial)!;
};

const ask = async (device: UsbDeviceRecord) => (await writeAndRead(device, QUESTION)).toString();

/** The process of the device's newest worker, as the log tells it. */
const workerOf = (serial: string): number => {
  const started = info.mock.calls.flat().filter((line) => line.startsWith(`USB Worker ${serial} (`));
  return Number(/\d+(?=\) started)/.exec(started.at(-1))![0]);
};

const isRunning = (pid: number): boolean => {
  try {
    // Signal 0 delivers nothing; it throws when the process is gone.
    return process.kill(pid, 0);
  } catch {
    return false;
  }
};

beforeEach(() => {
  // The time that a call may take, which no test waits for.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  manager.setTimeoutCallback(() => {});
  manager.setSettledCallback(() => {});
});
afterEach(() => {
  vi.useRealTimers();
});

test('devices are listed by vendor, with their names', async () => {
  usb.plugIn({ serial: 'L1', vid: 1, pid: 7, manufacturer: 'Maker', product: 'Printer\0 ' });
  // Without a serial of its own the device is named by vendor and product, here 2.8.
  usb.plugIn({ serial: '', vid: 2, pid: 8 });
  const found = await findByVendorIdsPromise([2, 1]);
  expect(found).toMatchObject([
    { vid: 2, pid: 8, serial: '2.8', manufacturerName: '', productName: '' },
    { vid: 1, pid: 7, serial: 'L1', manufacturerName: 'Maker', productName: 'Printer', online: true },
  ]);
  expect(await findByVendorIdPromise(-1)).toEqual([]);
});

test('a device that hangs is marked, holds up no other, and is unmarked by its answer', async () => {
  // A search makes no transfer, so even a hanging device is found.
  const [slow, quick] = [await plugIn('slow', 'hanging'), await plugIn('quick')];
  const [onTimeout, onSettled] = [vi.fn(), vi.fn()];
  manager.setTimeoutCallback(onTimeout);
  manager.setSettledCallback(onSettled);

  // Not awaited, as the answer can't come before the device is plugged in anew below.
  const answer = ask(slow);
  expect(manager.isDeviceResponding('slow')).toBe(true);
  vi.advanceTimersByTime(5000);
  expect(await ask(quick)).toBe('I am quick');
  expect(manager.isDeviceResponding('slow')).toBe(false);
  expect([...manager.getNonRespondingDevices()]).toEqual(['slow']);
  // The call is still open after another minute, but must not be reported a second time.
  vi.advanceTimersByTime(60_000);
  expect(onTimeout.mock.calls).toEqual([['slow']]);

  // The simulated transfer looks at the file every 10 ms, so the first question now goes through
  // without being asked again.
  await plugIn('slow');
  expect(await answer).toBe('I am slow');
  expect(manager.isDeviceResponding('slow')).toBe(true);
  expect(onSettled.mock.calls).toEqual([['slow']]);
});

test('a reset gives up what a device was asked, and its next call works', async () => {
  const device = await plugIn('stuck', 'hanging');
  const job = ask(device);
  // The expectation is attached before the reset, because a rejection that nobody handles yet
  // would fail the test run.
  const failed = expect(job).rejects.toThrow('USB process exited unexpectedly');
  vi.advanceTimersByTime(5000);
  manager.terminateProcess('stuck');
  expect(manager.isDeviceResponding('stuck')).toBe(null);
  expect(manager.getNonRespondingDevices().size).toBe(0);
  await plugIn('stuck');
  expect(await ask(device)).toBe('I am stuck');
  await failed;
});

test('a device gets the rest of a label that was cut off before anything else', async () => {
  const device = await plugIn('cut');
  // With room for 3 bytes the device takes "pic" and then waits in the middle of the transfer.
  usb.plugIn({ serial: 'cut', vid: VENDOR, pid: 1, room: 3 });
  const label = write(device, Buffer.from('picture'), { rest: { filler: '.', end: '!' } });
  const failed = expect(label).rejects.toThrow('USB process exited unexpectedly');
  let taken = usb.takeTransfers('cut');
  // The reset must wait until the device has a part of the label; otherwise there would be nothing
  // to complete.
  for (; taken.length === 0; taken = usb.takeTransfers('cut')) await wait(10);
  expect(String(taken[0]!.bytes)).toBe('pic');
  manager.terminateProcess('cut');
  await plugIn('cut');
  expect(await ask(device)).toBe('I am cut');
  expect(await ask(device)).toBe('I am cut');
  // The filler has the length of the whole label, not of what is missing: 7 dots for the 7 letters
  // of "picture", although 3 had arrived, then the end mark. The second question gets no filler.
  expect(usb.takeTransfers('cut').map(({ bytes }) => String(bytes))).toEqual(['.......!', '?', '?']);
  await failed;
});

test('a device that waits in a label while the program ends gets the rest after the next start', async () => {
  const device = await plugIn('night');
  const notes = join(usb.folder, 'labels');
  // Two managers stand for two runs of the program and share only the notes file. Shutting down
  // the common manager here would make the later tests fail.
  const [evening, morning] = [new USBManager(), new USBManager()];
  evening.noteLabels(notes);
  usb.plugIn({ serial: 'night', vid: VENDOR, pid: 1, room: 3 });
  const options = { rest: { filler: '.', end: '!' } };
  const label = evening.call('night', 'write', [device, Buffer.from('picture'), options]).catch(() => {});
  while (usb.takeTransfers('night').length === 0) await wait(10);
  await evening.shutdownAllProcesses();
  await label;
  await plugIn('night');
  morning.noteLabels(notes);
  for (const text of ['next', 'last'])
    await morning.call('night', 'write', [device, Buffer.from(text), options]);
  await morning.shutdownAllProcesses();
  expect(usb.takeTransfers('night').map(({ bytes }) => String(bytes))).toEqual(['.......!', 'next', 'last']);
  // Nothing may stay noted once the labels are through, or another start would send filler into a
  // device that expects none.
  expect(readFileSync(notes, 'utf8')).toBe('{}');
});

test('a device whose cable was out in a label gets the rest of that one first', async () => {
  const device = await plugIn('cable');
  usb.plugIn({ serial: 'cable', vid: VENDOR, pid: 1, room: 3 });
  const label = write(device, Buffer.from('picture'), { rest: { filler: '.', end: '!' } });
  const failed = expect(label).rejects.toThrow('no longer connected');
  while (usb.takeTransfers('cable').length === 0) await wait(10);
  usb.unplug('cable');
  await failed;
  // A question that fails while the cable is out must not use up the note of the unfinished label:
  // the filler still comes after the device is back.
  await expect(ask(device)).rejects.toThrow('no longer connected');
  expect(await ask(await plugIn('cable'))).toBe('I am cable');
  expect(usb.takeTransfers('cable').map(({ bytes }) => String(bytes))).toEqual(['.......!', '?']);
});

test('a worker that crashes fails its calls and is replaced', async () => {
  const device = await plugIn('crash', 'hanging');
  // The write hangs and the read waits behind it; the crash must fail both, not just the one under
  // way.
  const calls = [write(device, QUESTION), read(device)];
  process.kill(workerOf('crash'), 'SIGKILL');
  for (const call of calls)
    await expect(call).rejects.toThrow('USB process exited unexpectedly with code null and signal SIGKILL');
  await plugIn('crash');
  expect(await ask(device)).toBe('I am crash');
});

test('what goes wrong at the device is told in words, and the next call begins anew', async () => {
  const device = await plugIn('moody', 'stalled');
  await expect(ask(device)).rejects.toThrow('The printer refused the data');
  await plugIn('moody', 'hanging');
  const answer = expect(ask(device)).rejects.toThrow('The printer is no longer connected');
  usb.unplug('moody');
  await answer;
  // A simulated interface that was open during the unplugging stays lost even when the device
  // returns, so the last question succeeds only if the device is opened anew.
  await expect(ask(device)).rejects.toThrow('The printer is no longer connected');
  await plugIn('moody');
  expect(await ask(device)).toBe('I am moody');
});

test('large data goes in slices, to the interface asked for', async () => {
  const device = await plugIn('slices');
  usb.plugIn({ serial: 'slices', vid: VENDOR, pid: 1, interfaces: 2 });
  // 60,000 bytes make two full slices of 25,794 and a last one of 8412. The interface in the
  // options overrides the one in the device's record.
  await write(device, Buffer.alloc(60_000, 1), { batchSize: 25_794, interfaceId: 1 });
  const transfers = usb.takeTransfers('slices').map(({ interfaceId, bytes }) => [interfaceId, bytes.length]);
  expect(transfers).toEqual([
    [1, 25_794],
    [1, 25_794],
    [1, 8412],
  ]);
});

test('firmware is neither late nor cut off by a reset', async () => {
  const device = await plugIn('flash', 'hanging');
  const flashed = writeUndisturbed(device, QUESTION);
  // This read queues behind the firmware. Whether it succeeds is left open below, since the reset
  // may end it.
  const behind = read(device);
  vi.advanceTimersByTime(60_000);
  manager.terminateProcess('flash');
  // Neither the minute nor the reset touches the device while firmware is on its way: it still
  // counts as responding.
  expect(manager.isDeviceResponding('flash')).toBe(true);
  await plugIn('flash');
  await flashed;
  await behind.catch(() => {});
  // A single transfer shows that the firmware wasn't sent again after the reset.
  expect(usb.takeTransfers('flash')).toHaveLength(1);
  // The reset takes effect only after the firmware is through, hence the wait for null.
  await vi.waitFor(() => expect(manager.isDeviceResponding('flash')).toBe(null));
});

test('the end leaves no worker behind, not even a frozen one', async () => {
  const [frozen, idle] = [await plugIn('frozen', 'frozen'), await plugIn('idle')];
  await ask(idle);
  const job = expect(ask(frozen)).rejects.toThrow('USB worker for device frozen is shutting down');
  const workers = [workerOf('frozen'), workerOf('idle'), workerOf('global')];
  expect(workers.map(isRunning)).toEqual([true, true, true]);
  // The mark appears after the worker has begun to ignore SIGTERM, so from here on only a harder
  // end can stop it.
  while (!usb.isFrozen('frozen')) await wait(10);
  // Overlapping shutdowns must both resolve, and only once the workers are gone.
  await Promise.all([manager.shutdownAllProcesses(100), manager.shutdownAllProcesses()]);
  await job;
  expect(workers.map(isRunning)).toEqual([false, false, false]);
  // The shutdown is final: a later call is rejected instead of starting a new worker.
  await expect(ask(idle)).rejects.toThrow(
    'USBManager is shutting down \u2013 call to "write" for device idle rejected',
  );
});
