/*
 * Checks the 4B and tovik driver from the bytes of a label to a firmware upgrade. The label tests
 * call FourBCommon directly and compare its output, while the last two go through FourBSource to a
 * simulated USB printer and read back what it was sent. Those two share one device and the
 * driver's memory of answers and quiet times by serial, so they depend on running in this order.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { SPEED, STOP_POSITION } from '../../../model/constants';
import { PrinterRecord, type PrintJobRecord } from '../../../model/records';
import { jobWithDots } from '../../testing/jobs';
import { printersOfAllFamilies } from '../../testing/printers';
import { startSimulatedUsb } from '../../testing/usbWorkers';
import { findByVendorIdPromise } from '../../usb/access';
import { runningFirmware, upgradesFrom } from './firmware';
import { FourBSource } from './fourB';
import { FourBCommon } from './job';
import { upgradeFirmware } from './upgrade';

/**
 * Kept as a spy because the upgrade test waits for its message, which comes after the device is
 * marked as busy.
 */
const info = vi.spyOn(console, 'info').mockImplementation(() => {});
vi.spyOn(console, 'warn').mockImplementation(() => {});

// A cleared bit is a printed dot. A picture 7 dots wide gets a row of 8: the half turn moves dot 0
// to 6 and the shift of 8 - 7 = 1 moves it to 7, hence \xfe. A tuneX of 2 makes the shift -1, so
// the dot lands on 5, hence \xfb.
test.each<[string, number, Partial<PrinterRecord>, Partial<PrintJobRecord>, string]>([
  [
    'no settings',
    7,
    { id: '4B-USB-X1A1', name: '4B X' },
    { config: { [STOP_POSITION]: '' } },
    '||SIZE 8 dot,1 dot|REFERENCE 0,0|DIRECTION 0,0|SHIFT 0|OFFSET 0 dot|DENSITY 8||SPEED 4|' +
      'SETC AUTODOTTED OFF|SETC PAUSEKEY ON|SETC WATERMARK OFF|CLS|BITMAP 0,0,1,1,0,\xfe|PRINT 1,1|',
  ],
  [
    'tuning, on continuous labels of a printer of the first batch',
    7,
    { id: 'tovik-X1A1001', name: 'tovik 300x1' },
    { config: { tuneX: 2, tuneY: '3', [STOP_POSITION]: -5, [SPEED]: '3' }, continuous: true },
    'SET GAP 1|SET ENCODER OFF|SIZE 8 dot,1 dot|REFERENCE 0,0|DIRECTION 0,0|SHIFT 3|OFFSET -5 dot|DENSITY 6|' +
      'GAP 0,0|SPEED 3|SETC AUTODOTTED OFF|SETC PAUSEKEY ON|SETC WATERMARK OFF|CLS|BITMAP 0,0,1,1,0,\xfb|PRINT 1,1|',
  ],
])('a label with %s', (_, width, printer, values, text) => {
  const job = jobWithDots([width, 1], [[0, 0]], { ...values, printer: PrinterRecord(printer) });
  // Latin-1 keeps every byte as one character, so the raster can stand in the expected text. A
  // command left empty still ends its line, which shows as a bare bar.
  expect(FourBCommon(job).toString('latin1').replaceAll('\r\n', '|')).toBe(text);
});

test('a label that is wider than the printer loses its right side', () => {
  const printer = PrinterRecord({ maxWidthBytes: 80 });
  const bytes = FourBCommon(
    jobWithDots(
      [700, 1],
      [
        [0, 0],
        [639, 0],
        [640, 0],
      ],
      { printer },
    ),
  );
  const row = bytes.subarray(bytes.indexOf('BITMAP 0,0,80,1,0,') + 18).subarray(0, 80);
  // The shift is 640 - 700 = -60. After the half turn dot 0 goes from 699 to 639, the last bit,
  // and dot 639 from 60 to 0, the first. Dot 640 would land on -1 and is dropped.
  expect(row.toString('hex')).toBe(`7f${'ff'.repeat(78)}fe`);
});

test.each([
  ['300v1', '08D8E4E6', '1', false, [2]],
  ['300v1', '09052EF9', '2', true, []],
  ['300v2', 'FFFFFFFF', 'FIRMWARE_UNKNOWN', false, [2]],
  ['400', '08D8E4E6', null, false, []],
  ['300v1', null, null, false, []],
  [null, '08D8E4E6', null, false, []],
])('a model %s with firmware %s', (model, checksum, version, resumes, upgrades) => {
  const running = runningFirmware(model, checksum);
  expect(running.version).toBe(version);
  expect(running.features.includes('TOVIK_FEATURE_CONTINUE_FROM_ERROR')).toBe(resumes);
  expect(upgradesFrom(model, checksum, false).map((firmware) => firmware.version)).toEqual(upgrades);
});

const usb = startSimulatedUsb();
const { device } = printersOfAllFamilies.find(({ printer }) => printer.id === 'tovik-tovik1')!;

test('a printer is found under both of its ids, and given its defaults once', async () => {
  usb.plugIn(device);
  const [found] = await Promise.all([FourBSource.get('4B-USB-tovik1'), FourBSource.printers()]);
  expect(found.id).toBe('tovik-tovik1');
  const asked = usb.takeTransfers(device.serial).map(({ bytes }) => bytes);
  expect(asked, 'two searches ask once').toHaveLength(5);
  expect(asked[4]!.toString('hex')).toBe(
    '0d0a10534431361e58411e4d462c421e4a55531e585a0d0a1e58411e4d46421e4a55531e585a0d0a',
  );
  await expect(FourBSource.get('tovik1')).rejects.toThrow('could not find printer with id tovik1');
  // One transfer fewer than before: the last answer is under 5 seconds old, so the defaults are
  // not sent again.
  expect(usb.takeTransfers(device.serial)).toHaveLength(4);
});

test('a printer that takes new firmware is left alone for 20 seconds', async () => {
  const [tovik] = await findByVendorIdPromise(device.vid);
  const folder = mkdtempSync(join(tmpdir(), 'firmware-'));
  const upgrade = (checksum: string, model = '300x1') =>
    upgradeFirmware(tovik!, model, `CMD_UPGRADE_${checksum}`, folder);

  await expect(upgrade('')).rejects.toThrow('upgrade empty');
  await expect(upgrade('08BC7EF1', '400')).rejects.toThrow('no firmwares');
  await expect(upgrade('09370946')).rejects.toThrow('no firmware found');
  await expect(upgrade('08BC7EF1')).rejects.toThrow('could not find firmware file');
  // A refused upgrade leaves the printer usable, since the device is marked only after its file
  // has been read.
  expect(await FourBSource.printers()).toHaveLength(1);

  writeFileSync(join(folder, '300x1-REV-1-08BC7EF1-unknown.BIN'), Buffer.alloc(250_000, 7));
  usb.plugIn({ ...device, state: 'hanging' });
  // Empties the log, so that the sizes checked below are those of the file alone.
  usb.takeTransfers(device.serial);
  const upgraded = upgrade('08BC7EF1');
  await vi.waitFor(() => expect(info).toHaveBeenCalledWith(expect.stringContaining('Upgrading')));
  // Only Date is faked; other timers go on running. A minute is well past the 20 seconds, so the
  // printer stays hidden only because the mark has no end while the write lasts.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 });
  expect(await FourBSource.printers(), 'while a slow printer still takes it').toEqual([]);
  usb.plugIn(device);
  await upgraded;
  // 250,000 bytes in batches of 102,400 leave 45,200 for the last.
  expect(usb.takeTransfers(device.serial).map(({ bytes }) => bytes.length)).toEqual([
    102_400, 102_400, 45_200,
  ]);
  // The quiet time was reckoned from the real clock before the jump, so back on that clock it is
  // still running.
  vi.useRealTimers();
  expect(await FourBSource.printers()).toEqual([]);
  expect(usb.takeTransfers(device.serial)).toEqual([]);

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 20_000 });
  expect(await FourBSource.printers()).toHaveLength(1);
  vi.useRealTimers();
  rmSync(folder, { recursive: true });
});
