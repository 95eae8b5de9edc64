/*
 * Tests the DYMO source from listing to printing against simulated USB devices. A test plugs in a
 * device by product id, lists its printers, prints, and compares the transfers that the simulation
 * recorded, each with its interface number. Taking the transfers also empties the record, so tests
 * call take() after listing to drop the status requests.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { DARKNESS, DYMO_IGNORE_UNPRINTABLE_AREA } from '../../../model/constants';
import { jobWithDots } from '../../testing/jobs';
import { startSimulatedUsb } from '../../testing/usbWorkers';
import { DymoSource } from './dymo';

vi.spyOn(console, 'info').mockImplementation(() => {});
const usb = startSimulatedUsb();

// Runs after each test with the serial set last, so a test that plugs in a further device must
// unplug that one itself.
afterEach(() => usb.unplug(serial));

let serial = '';

/** The printers that a device is, which is the only one attached. */
const attach = (pid: number) => {
  // The product id in decimal serves as serial, which is why 0x22 shows up as 34 in the printer
  // ids.
  serial = String(pid);
  usb.plugIn({ serial, vid: 0x0922, pid, product: 'DYMO LabelWriter Twin Turbo', interfaces: 2 });
  return DymoSource.printers();
};

const take = () =>
  usb.takeTransfers(serial).map(({ interfaceId, bytes }) => `${interfaceId} ${bytes.toString('latin1')}`);

// One device can be two printers, either two rolls or a roll and a tape; some product ids give
// none.
test.each([
  [0x22, ['Dymo-USB-Left-34 300 LabelWriter TT Left', 'Dymo-USB-Right-34 300 LabelWriter TT Right']],
  [0x17, ['Dymo-USB-23 300 LabelWriter TT', 'Dymo-USB-Tape-23 180 LabelWriter TT Tape']],
  [0x1002, ['Dymo-USB-Tape-4098 180 LabelWriter TT Tape']],
  [0x1001, []],
  [0x8000, []],
])('the printers of a device with product id %i', async (pid, printers) => {
  const found = (await attach(pid)).map(({ id, dpi, name }) => `${id} ${dpi} ${name.replace('DYMO ', '')}`);
  expect(found).toEqual(printers);
});

test('a printer is found beside another one that hangs', async () => {
  // This device doesn't answer, and the lookup of the other must succeed all the same.
  usb.plugIn({ serial: 'another', vid: 0x0922, pid: 0x28, state: 'hanging' });
  onTestFinished(() => usb.unplug('another'));
  serial = '40';
  usb.plugIn({ serial, vid: 0x0922, pid: 0x28 });
  expect((await DymoSource.get('Dymo-USB-40')).id).toBe('Dymo-USB-40');
});

test('the right roll prints without the strip that it cannot reach, unless asked to', async () => {
  const [, right] = await attach(0x18);
  take();
  const label = (config = {}) =>
    jobWithDots(
      [8, 59],
      [
        [0, 0],
        [1, 57],
        [7, 58],
      ],
      { config },
    );
  await right!.printJob(label({ [DARKNESS]: '112.5%' }));
  // Only the dot in row 58 is left: the 58 rows above it are cut off, and column 7 is the last bit
  // of the first byte.
  expect(take()).toEqual([`0 \x1b@\x1by\x1bh\x1bg\x1bq2\x16\x01${'\0'.repeat(83)}\x1bE`]);
  await right!.printJob(label({ [DYMO_IGNORE_UNPRINTABLE_AREA]: true }));
  // 2 characters name the interface, 11 bytes open the label, each of the 59 rows has 85 bytes,
  // and 2 bytes close it.
  expect(take()[0]).toHaveLength(2 + 11 + 59 * 85 + 2);
});

test('tape is printed along its middle by the second interface', async () => {
  const [, tape] = await attach(0x17);
  take();
  await tape!.printJob(
    jobWithDots(
      [40, 1],
      [
        [0, 0],
        [39, 0],
      ],
    ),
  );
  const blank = `\x16${'\0'.repeat(12)}`;
  // The tape's rows have 12 bytes or 96 dots, so 40 dots are centred from dot 28 on: 0x08 in byte
  // 3 is dot 28 and 0x10 in byte 8 is dot 67.
  expect(take()).toEqual([
    `1 \x1bC\0\x1be\x1bD\x0c\x16\0\0\0\x08\0\0\0\0\x10\0\0\0${blank.repeat(113)}\x1bE`,
  ]);
});

test('newer printers get the labels of a job numbered, between its beginning and its end', async () => {
  const [printer] = await attach(0x27);
  take();
  const label = (isFirstLabel: boolean, moreLabelsToPrint: boolean) =>
    printer!.printJob(jobWithDots([8, 1], [[0, 0]], { isFirstLabel, moreLabelsToPrint }));
  await label(true, true);
  await label(false, true);
  await label(false, false);
  // 84 bytes make 672 dots, the \xa0\x02 before the picture.
  const row = `\x1bD\x01\x02\x01\0\0\0\xa0\x02\0\0\x80${'\0'.repeat(83)}`;
  expect(take()).toEqual([
    '0 \x1bA\x01',
    expect.stringMatching(/^0 \x1bs[\s\S]{4}\x1be\x1bh\x1bT\x10\x1bn\x01\0/),
    `0 \x1bn\x02\0${row}`,
    `0 \x1bn\x03\0${row}\x1bG\x1bQ`,
    '0 \x1bA\0',
  ]);
});

test('each device counts its own labels, and begins anew after one that failed or belongs to another window', async () => {
  usb.plugIn({ serial: 'other', vid: 0x0922, pid: 0x28 });
  const [printer, other] = await attach(0x27);
  // Gives the number byte of each label written. Failures are swallowed, so that a test can go on
  // after a label that didn't print.
  const print = async (on = printer!, window = 'a') => {
    await on.printJob(jobWithDots([8, 1], [[0, 0]], { window, moreLabelsToPrint: true })).catch(() => {});
    const written = usb.takeTransfers(on.nativeDevice!.serial).map(({ bytes }) => bytes);
    const labels = written.filter((bytes) => bytes.includes('\x1bn'));
    return labels.map((bytes) => bytes[bytes.indexOf('\x1bn') + 2]);
  };
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await print();
  // The first device goes on to 3 although the other one printed in between.
  expect([await print(), await print(other), await print()]).toEqual([[2], [1], [3]]);
  expect(await print(printer, 'b')).toEqual([1]);
  // The label that fails here would have been number 2. It wipes the count, so the next one is 1
  // again and not 3.
  usb.plugIn({ serial, vid: 0x0922, pid: 0x27, state: 'stalled' });
  await print(printer, 'b');
  usb.plugIn({ serial, vid: 0x0922, pid: 0x27 });
  expect(await print(printer, 'b')).toEqual([1]);
  usb.unplug('other');
});

test('a label whose text lies beside the head is refused; what is lost at the edges of a tape is not missed', async () => {
  const [tape] = await attach(0x1002);
  take();
  const label = (x: number) => tape!.printJob(jobWithDots([480, 1], [[x, 0]]));
  await expect(label(20)).rejects.toThrow('This printer prints 9 mm (0.36 inches) across');
  await expect(label(400)).rejects.toThrow('make it narrower');
  // The refusal comes before any transfer, so not even the beginning of a label was sent.
  expect(take()).toEqual([]);
  await label(200);
  expect(take()).toHaveLength(1);
});

test.each([
  ['labels of 59 mm', 0x28, 697],
  ['a tape of 24 mm', 35, 171],
])('a frame around %s prints, though the head does not reach all of it', async (_, pid, width) => {
  const printers = await attach(pid);
  take();
  // Ink in the two outermost columns only, where a check for lost dots would notice it first.
  const frame = [0, width - 1].map((x) => [x, 0] as const);
  await printers.at(-1)!.printJob(jobWithDots([width, 1], frame));
  expect(take()).not.toEqual([]);
});
