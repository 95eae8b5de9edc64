/*
 * Opens the same badge on simulated computers with different printers and fonts, prints it and
 * saves it. Each row of the table says what is plugged in before the start or afterwards, and what
 * should come out. Printing must leave the file untouched, and saving must keep the settings that
 * belong to the design, even where this computer can't provide them.
 */
import { mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { testFonts } from '../scripts/testFonts.mjs';
import { type SimulatedDevice, SimulatedUsb } from '../src/drivers/testing/simulatedUsb';
import type { Values } from '../src/lib/values';
import { startTavrel, until } from './helper';
import { printedPdfs } from './printed';

// A design on a colleague's computer, which has other printers.

/** An endless roll of 62 mm at 300 dots an inch. */
const brother: SimulatedDevice = {
  serial: 'B1',
  vid: 0x04f9,
  pid: 1,
  manufacturer: 'Brother',
  product: 'QL-820NWB',
  answers: { '\x1biS': `${'\0'.repeat(10)}\x3e\x0a${'\0'.repeat(20)}` },
};
/** Takes 4 inches at 203 dots an inch. */
const zebra: SimulatedDevice = { serial: 'Z1', vid: 0x0a5f, pid: 10, answers: { '\nUQ\n': 'TLP2844' } };
/** The only one with finer dots than the design. */
const fineZebra: SimulatedDevice = {
  ...zebra,
  pid: 0x0120,
  answers: { '\n~HS~HI\n': '\x02ZT411-600dpi,V93,24,8192KB\x03\r\n' },
};
const rollo: SimulatedDevice = { serial: 'R1', vid: 0x09c5, pid: 1, product: 'X1038' };

/** Comes with the program; a colleague has bought another one. */
const ownFont = 'SourceSansProBold-SourceSansProBold-100-5-';
/**
 * Put into the file in place of the other id, it names a font that this computer lacks. The id has
 * to survive saving all the same.
 */
const boughtFont = 'HouseSans-Bold-HouseSansBold-700-5-';

/**
 * One row of the table. What it leaves out gets a default in the test: no devices, the font of the
 * program and Print Preview.
 */
interface Computer {
  /**
   * Plugged in before the program starts, so that it can choose among them when the design opens.
   */
  readonly there?: readonly SimulatedDevice[];
  /**
   * Plugged in while the design is open. They must show up in the list, but the choice stays where
   * it was. Each needs a product, by which it is looked for there.
   */
  readonly later?: readonly SimulatedDevice[];
  readonly font?: string;
  /** Print Preview without one. */
  readonly chosen?: string;
  /** How its picture of 4 x 3 inches begins, in dots of its own size. */
  readonly picture?: string;
}

// The pictures follow from 4 x 3 inches. At 203 dots an inch that is 812 x 609 dots, and 812 / 8
// rounded up gives 102 bytes a row. The finer one has 305 bytes a row, which is 2440 dots, and
// 558150 / 305 = 1830 rows: both come to 610 dots an inch.
test.each<[string, Computer]>([
  ['no printer, and without its font', { font: boughtFont }],
  ['a roll that is narrower than the label', { there: [brother] }],
  [
    'the only printer that takes it',
    { there: [zebra], chosen: 'Zebra TLP 2844 EPL', picture: 'GW0,0,102,609,' },
  ],
  [
    'a printer of finer dots',
    { there: [fineZebra], chosen: 'Zebra ZT411-600dpi', picture: '^GFB,558150,558150,305,' },
  ],
  ['two that are switched on later', { later: [brother, rollo] }],
])('A badge prints and stays as it is beside %s', async (_, computer) => {
  const { there = [], later = [], font = ownFont, chosen = 'Print Preview', picture } = computer;
  const usb = new SimulatedUsb();
  const folder = mkdtempSync(join(tmpdir(), 'lent-'));
  // Registered before anything is plugged in or started, so that it also cleans up after a
  // failure.
  onTestFinished(() => {
    usb.remove();
    rmSync(folder, { recursive: true, force: true });
  });
  for (const device of there) usb.plugIn(device);
  const path = join(folder, 'Badge.tqc');
  const badge = readFileSync(resolve(import.meta.dirname, '../examples/Badge.tqc'), 'utf8');
  // Where a row names no font, this replaces the id by itself and the text stays as it was.
  const lent = badge.replaceAll(ownFont, font);
  writeFileSync(path, lent);
  const app = await startTavrel({ args: [path], env: { ...usb.env, ...testFonts() } });
  const window = await app.design('Badge');
  await window.seeNot('Loading...');
  const printer = () =>
    window.evaluate(() => document.querySelector<HTMLInputElement>('[aria-label=Printer]')?.value);
  for (const device of later) {
    usb.plugIn(device);
    await window.click('[aria-label=Printer]');
    await window.see(device.product!);
    await window.press('Escape');
  }
  // The choice is waited for, because printing earlier could go to another target.
  await until(async () => (await printer()) === chosen, `Not on ${chosen}`);
  await window.press('Ctrl+P');
  // Both Zebra devices have the serial Z1, as the second is spread from the first. Without a
  // picture the print goes to a PDF instead.
  if (picture)
    await until(async () => usb.takeTransfers('Z1').some(({ bytes }) => bytes.includes(picture)), 'Nothing');
  else await printedPdfs(app);
  // With unsaved changes the title would have a dot on either side of the name. Neither choosing a
  // printer nor printing may count as a change.
  expect(await window.evaluate(() => document.title)).toBe('Badge.tqc');
  expect(readFileSync(path, 'utf8')).toBe(lent);

  // The time of the file tells that it was saved, since its text may well be the same afterwards.
  const { mtimeMs } = statSync(path);
  await window.press('Ctrl+S');
  await until(async () => statSync(path).mtimeMs > mtimeMs, 'Not saved');
  const [before, after] = [lent, readFileSync(path, 'utf8')].map((text) => JSON.parse(text));
  // Picks what must survive, as the rest of the file may differ after saving.
  const kept = ({ printerId, labelConfig, canvasRecord }: typeof before) => {
    const { dpi, widthMeasure, heightMeasure, userContinuous, printerConfig } = labelConfig;
    const { COLOR_MODE } = printerConfig;
    const kinds = canvasRecord.variables.map(({ name, kind }: { name: string; kind: string }) => [
      name,
      kind,
    ]);
    const fonts = canvasRecord.objects.map(({ config }: { config: Values }) => config.fontId);
    return { printerId, dpi, widthMeasure, heightMeasure, userContinuous, COLOR_MODE, kinds, fonts };
  };
  expect(kept(after)).toEqual(kept(before));
});
