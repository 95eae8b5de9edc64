/*
 * Runs a table of printers, platforms and printer settings through `offeredPageSettings`. Each row
 * names just the settings that should be offered, and everything else must be off.
 */
import { expect, test } from 'vitest';
import type { Values } from '../../lib/values';
import { LabelConfigRecord, PrinterRecord } from '../../model/records';
import { offeredPageSettings } from './offeredPageSettings';

/**
 * The rows expect this very map back, since driver options are passed on as the target printer has
 * them.
 */
const driver = { PageSize: { A6: true } };
/**
 * The preview printer carries the real printers in its config. Only Office has driver options, so
 * the row with the network printer must come out without them.
 */
const preview = PrinterRecord({
  id: 'MockImage',
  defaultConfig: {
    JOB_HANDLES_COPIES: true,
    MOCK_TARGET_PRINTER: [
      { id: 'Office', name: 'Office', defaultConfig: { CUPS_DRIVER_OPTIONS: driver } },
      { id: 'http://10.0.0.5/', name: 'Hall' },
    ],
  },
});
/**
 * The value is false on purpose: having the key at all is what makes the margin setting appear.
 */
const dymo = PrinterRecord({ id: 'Dymo-USB-1', defaultConfig: { DYMO_IGNORE_UNPRINTABLE_AREA: false } });
/**
 * Only the presence of kept settings counts; their content isn't read.
 */
const kept = { MOCK_TARGET_PRINTER_SETTINGS: { PRINT_SETTINGS_WIN: 'AAAA' } };

// Sheets lose copies and orientation but keep the driver options. The last row also names a
// target, which must have no effect when the selected printer isn't the preview.
test.each<[string, string, PrinterRecord, Values, Values]>([
  ['the preview', 'Linux', preview, {}, {}],
  [
    'a system printer',
    'Mac',
    preview,
    { MOCK_TARGET_PRINTER: 'Office' },
    { driverOptions: driver, copies: true, orientation: true },
  ],
  [
    'a network printer',
    'Linux',
    preview,
    { MOCK_TARGET_PRINTER: 'http://10.0.0.5/' },
    { copies: true, orientation: true },
  ],
  [
    'sheets',
    'Mac',
    preview,
    { MOCK_TARGET_PRINTER: 'Office', MOCK_MODE: 'MOCK_MODE_SHEET' },
    { driverOptions: driver },
  ],
  [
    'a printer of Windows',
    'Win',
    preview,
    { MOCK_TARGET_PRINTER: 'Office' },
    { windowsPrinter: { id: 'Office', keepsSettings: false }, copies: true, orientation: true },
  ],
  [
    'a printer of Windows with kept settings',
    'Win',
    preview,
    { MOCK_TARGET_PRINTER: 'Office', ...kept },
    { windowsPrinter: { id: 'Office', keepsSettings: true }, copies: true, orientation: true },
  ],
  ['a label printer', 'Win', dymo, { MOCK_TARGET_PRINTER: 'Office' }, { dymoMargin: true }],
])('The page settings of %s on %s', (_, platform, selectedPrinter, printerConfig, expected) => {
  const labelConfig = LabelConfigRecord({ printerConfig });
  // The platform is passed in, so the outcome doesn't depend on the computer that runs the test.
  const offered = offeredPageSettings({ selectedPrinter, labelConfig, printers: [preview, dymo] }, platform);
  // Null and false are taken out before comparing. A setting that is offered beyond those expected
  // still fails the row.
  expect(Object.fromEntries(Object.entries(offered).filter(([, value]) => value))).toEqual(expected);
});
