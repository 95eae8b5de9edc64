/*
 * Checks, for printers of the driver families on a simulated USB bus, that the settings, offsets
 * and commands offered are the expected ones and have an effect. Printers are plugged in and found
 * once, then looked up by id in each case. A case prints one label with nothing chosen and
 * compares the bytes sent with those of further prints, each with one thing changed. Transfers are
 * collected per serial number and must be taken after each job, or they would run into the next
 * result.
 */
import { beforeAll, expect, test, vi } from 'vitest';
import type { SourcePrinter } from '../drivers/contract';
import { printersOfAllFamilies } from '../drivers/testing/printers';
import { testLabel } from '../drivers/testing/testLabel';
import { findAllFamilies, startSimulatedUsb } from '../drivers/testing/usbWorkers';
import type { Values } from '../lib/values';
import { LabelConfigRecord, PrintCommandRecord } from '../model/records';
import { withUserSettings } from '../printers/userSettings';
import { offeredCommands } from './commands/commandGroups';
import { offeredSettings } from './settings/offeredSettings';
import { offeredOffsets } from './tuning/offeredOffsets';

// Only info and error are silenced. Warnings, such as the one for a print field without a row in
// the options table, still come through.
for (const level of ['info', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});
const usb = startSimulatedUsb();
const printers = new Map<string, SourcePrinter>();
// The devices have to be plugged in before the search, which returns its finds in nested lists.
beforeAll(async () => {
  for (const { device } of printersOfAllFamilies) usb.plugIn(device);
  for (const printer of (await findAllFamilies()).flat()) printers.set(printer.id, printer);
});

// Each row gives the printer's id, then the names of its settings, the captions of its offsets and
// the texts of its commands. They are compared as joined text, so reordering the tables behind
// them breaks rows just as adding or removing an entry does.
test.each([
  ['Brother-USB-brother1', 'CUT_MODE', 'Left-Right', ''],
  [
    'TSC-USB-A77',
    'CUT_MODE SPEED DARKNESS THERMAL_MODE',
    'Left-Right, Up-Down, Stop',
    'Automatic, Black-Line or Hole, See-Through',
  ],
  ['cab1', 'CUT_MODE DARKNESS THERMAL_MODE SENSOR_MODE', 'Left-Right, Up-Down', ''],
  ['Zebra-USB-epl1', 'THERMAL_MODE', '', 'Automatic, Factory Defaults'],
  [
    'Zebra-USB-zebra1',
    'SPEED DARKNESS THERMAL_MODE PRINT_MODE',
    'Left-Right, Up-Down, Stop, Black Line',
    'Automatic, Factory Defaults, Network Defaults, Erase Memory',
  ],
  ['SATO-USB-2088-1-sato1', 'SPEED DARKNESS THERMAL_MODE SENSOR_MODE', 'Left-Right, Up-Down', ''],
  ['Bixolon-USB-bixolon1', '', 'Left-Right', ''],
  [
    'GoDEX-USB-godex1',
    'CUT_MODE SPEED DARKNESS THERMAL_MODE',
    'Left-Right, Up-Down, Stop',
    'Automatic, Black-Line or Hole, See-Through, Factory Defaults',
  ],
  ['Phomemo-USB-phomemo1', '', 'Left-Right', ''],
  ['Rollo-USB-rollo1', 'SPEED DARKNESS', 'Left-Right', ''],
  ['Dymo-USB-dymo1', '', '', ''],
  ['IDPRT-USB-idprt1', 'SPEED DARKNESS', '', 'See-Through, Factory Defaults'],
  ['Seiko-USB-seiko1', '', 'Left-Right', ''],
  [
    'tovik-tovik1',
    'SPEED DARKNESS',
    'Left-Right, Up-Down, Stop',
    'Automatic, Black-Line or Hole, See-Through, Gap Override, Feed Label, Factory Defaults',
  ],
  ['Argox-USB-argox1', 'THERMAL_MODE', 'Left-Right, Up-Down', ''],
])(
  '%s is offered what it can do: what shows prints, and what is chosen reaches it',
  async (id, settings, offsets, commands) => {
    const printer = printers.get(id)!;
    // A nickname hides the defaults of the printer's family.
    const record = withUserSettings(printer.toRecord(), { NICKNAME: 'Ramp' });
    // Latin-1 turns each byte into exactly one character, so comparing the strings compares the
    // bytes without loss.
    const written = async (work: Promise<unknown>) => {
      await work;
      const transfers = usb.takeTransfers(printer.nativeDevice!.serial);
      return Buffer.concat(transfers.map(({ bytes }) => bytes)).toString('latin1');
    };
    // Size and position in the job stay fixed, so a difference in the output can only stem from
    // the config or the printer record.
    const print = (config: Values, on = record) =>
      written(printer.printJob(testLabel([301, 203], { printer: on, isFirstLabel: true, config })));
    // Clears what went over the bus while the printer was being found, so that it doesn't count as
    // part of the first print.
    usb.takeTransfers(printer.nativeDevice!.serial);
    const usual = await print({});

    const offered = offeredSettings(record, {});
    expect(offered.map(({ name }) => name).join(' ')).toBe(settings);
    for (const { name, listed, current, printerDefault } of offered) {
      // Choosing what the control already shows must print the same as choosing nothing; otherwise
      // the control would show a value that isn't in effect.
      expect(await print({ [name]: current }), name).toBe(usual);
      // The set keeps distinct outputs only. Two of the three values may print alike, but if all
      // did, the choice would not reach the printer.
      const printed = new Set<string>();
      for (const value of [listed[0], listed[1], listed.at(-1)]) printed.add(await print({ [name]: value }));
      expect(printed.size, name).toBeGreaterThan(1);
      if (!printerDefault) continue;
      // The same value, once as the user's default for the printer and once chosen on the label,
      // has to give identical bytes.
      const own = withUserSettings(printer.toRecord(), { [printerDefault]: listed.at(-1) });
      expect(await print({}, own), printerDefault).toBe(await print({ [name]: listed.at(-1) }));
    }
    const places = offeredOffsets({ selectedPrinter: record, labelConfig: LabelConfigRecord() });
    expect(places.map(({ caption }) => caption).join(', ')).toBe(offsets);
    // Moving by a single dot must already change the output.
    for (const { name } of places) expect(await print({ [name]: 1 }), name).not.toBe(usual);

    const known = offeredCommands(record.defaultConfig).flatMap((group) => group.commands);
    expect(known.map(({ text }) => text).join(', ')).toBe(commands);
    // What a command sends is not compared with anything, only that it sends at least one byte.
    for (const { command } of known)
      expect(await written(printer.command!(PrintCommandRecord({ printer: record, command })))).not.toBe('');
  },
);
