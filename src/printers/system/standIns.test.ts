/*
 * Checks how the Windows and macOS printing code calls outside programs, by putting shell scripts
 * in their place. Each script appends its arguments to one shared log, which is emptied before
 * each test and read back through calls(). Scripts are found either by a path handed to the code
 * or through PATH, where their folder comes first. A test may write a script anew under the same
 * name, which replaces the earlier one for the tests that follow.
 */
import { chmodSync, existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { Values } from '../../lib/values';
import type { FinishedDocument } from '../groups';
import { readMacOSCustomPapers } from './macPapers';
import { parseListPapersOutput } from './windows/paperList';
import { PdfPrintExecutor } from './windows/pdfPrintExecutor';
import { WindowsPrinters } from './windows/windowsPrinters';

// The programs of Windows and macOS are played by scripts that write down how they were called.

const folder = mkdtempSync(join(tmpdir(), 'stand-ins-'));
process.env.TAVREL_DATA = join(folder, 'data');
// Put in front, so that powershell.exe and plutil resolve to the scripts even where real ones
// exist.
process.env.PATH = `${folder}:${process.env.PATH}`;
afterAll(() => rmSync(folder, { recursive: true }));
for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(() => {});

const log = join(folder, 'calls');
// The file must exist and be empty, as the scripts only append and calls() reads the whole of it.
beforeEach(() => writeFileSync(log, ''));

/** A line for each argument, then what the script does. */
const standIn = (name: string, script = ''): string => {
  const path = join(folder, name);
  mkdirSync(dirname(path), { recursive: true });
  // printf repeats its format for each argument, so one with spaces or quotes still fills exactly
  // one line. That shows whether a name was split on its way.
  writeFileSync(path, `#!/bin/sh\nprintf '%s\\n' "$@" >> "${log}"\n${script}\n`);
  chmodSync(path, 0o755);
  return path;
};

/**
 * An empty log gives one empty string, not an empty list.
 */
const calls = () => readFileSync(log, 'utf8').trimEnd().split('\n');

/**
 * The settings file is gone once the print has ended, so the script copies its content into the
 * log while it runs.
 */
const pdfPrint = standIn('pdfprint/pdfprint.exe', `[ "$1" = -loaddevmode ] && cat "$2" >> "${log}"`);
standIn('sumatra/SumatraPDF-3.6.1-64.exe');
const userData = join(folder, 'user data');
const printers = new WindowsPrinters({ programs: folder, userData });

/**
 * The printer's name has an umlaut, spaces, quotes, an ampersand and a percent pair, which a shell
 * would split or expand. It must arrive as one argument.
 */
const print = (config: Values, more: Partial<FinishedDocument> = {}) =>
  printers.print('Büro "2" & %PATH%', {
    path: '/tmp/a label.pdf',
    copies: 1,
    width: 4,
    height: 6,
    isPortrait: true,
    config,
    signal: new AbortController().signal,
    ...more,
  });

/**
 * Paper lists are kept by printer name; the argument says whose list holds paper 258.
 */
const papers = (of: string) => ({
  PRINT_PAPER_ID: 258,
  MOCK_TARGET_PRINTER_SETTINGS: { PRINT_PAPERS_LIST: { [of]: [{ id: 258 }] } },
});

// Paper 258 is used if this printer's list has it or if there is no list, but not if the list
// belongs to another printer. Two copies add "2x", while a single one adds nothing.
test.each([
  ['once', {}, {}, 'noscale,disable-auto-rotation'],
  ['on a paper of its list', papers('Büro "2" & %PATH%'), {}, 'noscale,disable-auto-rotation,paperkind=258'],
  ['not on the paper of another one', papers('Office'), {}, 'noscale,disable-auto-rotation'],
  [
    'on a paper of the driver',
    { PRINT_PAPER_ID: 258 },
    { copies: 2 },
    'noscale,disable-auto-rotation,2x,paperkind=258',
  ],
])('Windows prints %s with the settings of the printer', async (_, config, more, settings) => {
  await print(config, more);
  const silent = ['-silent', '-appdata', join(userData, 'sumatra'), '-print-settings', settings];
  const place = ['-print-to', 'Büro "2" & %PATH%', '-exit-when-done', '/tmp/a label.pdf'];
  expect(calls()).toEqual([...silent, ...place]);
});

const RASTER = 'PRINT_SETTINGS_WIN_COMPAT_RASTER_2';
const NONE = 'PRINT_SETTINGS_WIN_COMPAT_NONE';

// One colour goes out as raster and full colour does not, unless the compatibility setting says
// otherwise.
test.each([
  ['one colour', {}, true],
  ['one colour, as it is', { PRINT_SETTINGS_WIN_COMPAT: NONE }, false],
  ['full colour', { COLOR_MODE: 'COLOR_MODE_FULL' }, false],
  ['full colour, as dots', { COLOR_MODE: 'COLOR_MODE_FULL', PRINT_SETTINGS_WIN_COMPAT: RASTER }, true],
])('Windows prints with the kept driver settings: %s', async (_, config, isRaster) => {
  // Settings are stored as base64 and must reach the program decoded, as the last logged line
  // shows.
  const PRINT_SETTINGS_WIN = Buffer.from('kept settings').toString('base64');
  const target = { MOCK_TARGET_PRINTER_SETTINGS: { PRINT_SETTINGS_WIN } };
  await print({ ...config, ...target }, { copies: 3, isPortrait: false });
  const [option, file, ...others] = calls();
  // The file's name differs from run to run, so it is taken out of the comparison and checked only
  // for having been removed.
  expect([option, existsSync(file!)]).toEqual(['-loaddevmode', false]);
  expect(others).toEqual([
    '-restoreprinter',
    ...(isRaster ? ['-raster2'] : []),
    '-copies',
    '3',
    '-printer',
    'Büro "2" & %PATH%',
    ...['-pdforient', '0', '-orient', '2', '-scalex', '100', '-scaley', '100', '-debug'],
    '/tmp/a label.pdf',
    'kept settings',
  ]);
});

test('A program that fails, or is missing, fails the print', async () => {
  const empty = new WindowsPrinters({ programs: join(folder, 'none'), userData });
  // An almost empty document will do, since the print is refused for want of the program.
  const document = { config: {} } as FinishedDocument;
  await expect(empty.print('Office', document)).rejects.toThrow('The program that prints is missing');
  // What the program writes to its error output becomes the message of the failure.
  const failing = new PdfPrintExecutor(standIn('failing.exe', 'echo "No such printer" >&2; exit 3'));
  await expect(failing.printPdf({ pdfPath: 'a.pdf', printerName: 'Office' })).rejects.toThrow(
    'No such printer',
  );
});

// The program ends with status 1 in both rows, so the result hangs on whether it wrote the file:
// its content comes back as base64, and no file gives null.
test.each([
  ['settings', 'printf settings > "$2"', Buffer.from('settings').toString('base64')],
  ['none', ':', null],
])("A driver's settings are captured: %s", async (_, script, expected) => {
  const program = new PdfPrintExecutor(standIn('capturing.exe', `${script}; exit 1`));
  expect(await program.getPrinterSettings('Office')).toBe(expected);
  const [option, file, ...others] = calls();
  expect([option, existsSync(file!), ...others]).toEqual(['-savedevmode', false, '-printer', 'Office']);
});

test('Printers of Windows are listed by name', async () => {
  // Lines end in CR LF, as on Windows; a CR left over would show up in the ids.
  standIn('powershell.exe', `printf 'Büro 2\\r\\nMicrosoft Print to PDF\\r\\n'`);
  const found = await printers.getPrinters();
  expect(found.map(({ id }) => id)).toEqual(['Büro 2', 'Microsoft Print to PDF']);
});

test('With administrator rights, too, no name acts as a command', async () => {
  // The program and its arguments travel in environment variables, not in the command's text, so
  // the script logs those after its own arguments. That is why the last two lines are read below.
  standIn('powershell.exe', `printf '%s\\n' "$TAVREL_PROGRAM" "$TAVREL_ARGUMENTS" >> "${log}"`);
  await new PdfPrintExecutor(pdfPrint).addPaperSize('A "$(calc)" %PATH%', 'Rack\\', '80x40');
  const [program, args] = calls().slice(-2);
  expect(program).toBe(pdfPrint);
  // Inner quotes get a backslash. The one at the end of the paper's name is doubled, or it would
  // escape the closing quote and join the next argument on. The rest stays as typed.
  expect(args).toBe('"-printer" "A \\"$(calc)\\" %PATH%" "-addpapername" "Rack\\\\" "-addpapersize" "80x40"');
});

test("A driver's papers are read, those of users left out", () => {
  const output = `
    [User Defined Papers:]
    #1, ID=300, [500x 500] (0.1 mm), [Mine]
    [Device Supported Papers:]
    #3, ID= 9, [2100x 2970] (0.1 mm), [A4]
    something else
    #4, ID=258, [ 1016 x 1524 ] (0.1 mm), [4 x 6 [Roll]]
    [User Defined Forms]
    #5, ID=301, [500x 500] (0.1 mm), [Mine too]`;
  // Sizes are in tenths of a millimetre: 1016 becomes 101.6. The name runs to the last bracket of
  // its line, so "[Roll]" stays whole, and the line that is no paper is passed over without ending
  // the section.
  expect(parseListPapersOutput(output)).toEqual([
    { id: 9, width: 210, height: 297, unit: 'mm', name: 'A4' },
    { id: 258, width: 101.6, height: 152.4, unit: 'mm', name: '4 x 6 [Roll]' },
  ]);
  expect(parseListPapersOutput('no papers')).toEqual([]);
});

test('The papers that users of macOS made are read from their preferences', async () => {
  // Only the first entry is a paper: b has no width and c is not an object. 226.77 points come to
  // 80 mm.
  const papers = { a: { name: 'Rack', width: 226.77, height: 113.39 }, b: { width: 0, height: 9 }, c: 'x' };
  standIn('plutil', `echo '${JSON.stringify(papers)}'`);
  // Without this the reader returns at once on other systems and the script is not called.
  const platform = vi.spyOn(process, 'platform', 'get').mockReturnValue('darwin');
  expect(await readMacOSCustomPapers()).toEqual([{ id: 'a', name: 'Rack', widthMm: 80, heightMm: 40 }]);
  const file = join(homedir(), 'Library/Preferences/com.apple.print.custompapers.plist');
  expect(calls()).toEqual(['-convert', 'json', '-o', '-', file]);
  // Status 1 stands for a preferences file that is not there, which gives no papers and no
  // failure.
  standIn('plutil', 'exit 1');
  expect(await readMacOSCustomPapers()).toEqual([]);
  platform.mockRestore();
});
