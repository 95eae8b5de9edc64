/*
 * Sends links and batch files through the real code to a host that only takes notes. Commands to
 * print go to `commands`, and whatever the user would see or be led to goes to `log`. One instance
 * serves all tests, so both are emptied before each. Commands may arrive after the call has
 * returned, which is why printing is waited for, while faults are looked up in `log` at once.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test, vi } from 'vitest';
import type { CommandPayload } from '../command';
import { type RemoteHost, startRemotePrinting } from './remotePrinting';

// Links and batch files on their way to the windows of their designs.

const folder = mkdtempSync(join(tmpdir(), 'remote-'));
/**
 * Writing to the same name again replaces the file, so several tests can use `list.tqb`.
 */
const file = (name: string, text = '') => {
  const path = join(folder, name);
  writeFileSync(path, text);
  return path;
};
const shipping = file('Shipping.tqc', 'x');
/**
 * The `&` would end a value in a link, so this name shows whether quotes protect it.
 */
const brand = file('R&D.tqc', 'x');
afterAll(() => rmSync(folder, { recursive: true }));

const log: string[] = [];
let commands: CommandPayload[] = [];
beforeEach(() => {
  log.length = 0;
  commands = [];
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

const host: RemoteHost = {
  designs: () => ({
    pinnedDocs: [shipping, brand],
    recentDocs: ['/elsewhere/Recent.tqc'],
  }),
  runCommand: async (_path, { payload }) => void commands.push(payload!),
  isEnabled: () => false,
  reportServerFault: () => {},
  showErrorBox: (title, text) => log.push(`${title} | ${text}`),
  checkReadable: async () => true,
  openPageLayout: (payload) => log.push(`layout ${payload}`),
  openExternal: (address) => log.push(`open ${address}`),
  setUpIntegration: (token) => log.push(`set up ${token}`),
};
const remote = startRemotePrinting(host);
const print = (query: string) => `tavrel://print?${query}`;
/**
 * Both sides are sorted, so this checks which files print and how often, not in what order.
 */
const expectPrinted = (...paths: string[]) =>
  vi.waitFor(() => expect(commands.map((command) => command.file).sort()).toEqual(paths.sort()));

// The boolean is the answer of `handleURLOpen`. It is false for a print link with a fault, even
// though a box is shown, and also for links that only open a guide or set up an integration.
// `shipping.tqc` isn't found because case counts in names, and `%FC` is a single byte that isn't
// valid UTF-8.
test.each<[string, boolean, unknown[]]>([
  ['http://print', false, []],
  ['tavrel://sheet/abc%3D', true, ['layout abc%3D']],
  ['tavrel://integration/client/secret', false, ['set up secret']],
  ['tavrel://setup/zebra', false, ['open guide:the-first-label']],
  ['tavrel://url/help/links', false, ['open guide:the-first-label']],
  ['tavrel://other', false, []],
  [print('design=Recent'), false, ['Printing Error | Design "Recent" must be pinned on the Home Screen.']],
  [
    print('design=shipping.tqc'),
    false,
    [
      'Printing Error | Design "shipping.tqc" not found. Open or save a design file with the name "shipping.tqc" and pin the Recent Design to the Home Screen.',
    ],
  ],
  [
    print('rows=1'),
    false,
    [
      'Printing Error | The link names no design to print. Add design= and the name of a pinned one, or file= and a path.\n\ntavrel://print?rows=1',
    ],
  ],
  [
    print("file=/a.tqc&variables=NAME:'M%FCller'"),
    false,
    [expect.stringMatching(/^Invalid Tavrel print URL \| .*written as UTF-8/)],
  ],
  [
    print('variables=NAME&file=/a.tqc'),
    false,
    [
      'Invalid Tavrel print URL | Tavrel could not parse the print command.\n\nReceived variables: NAME\n\nRequested file: /a.tqc\n\nOriginal command:\n  tavrel://print?variables=NAME&file=/a.tqc',
    ],
  ],
])('the link %s', async (link, isTaken, shown) => {
  expect(remote.handleURLOpen(link)).toBe(isTaken);
  expect(log).toEqual(shown);
  expect(commands).toEqual([]);
});

test('a link names a pinned design, in whatever folder, or any file', async () => {
  // Only the last part of a path given as `design` counts, so `/other/Shipping.tqc` finds the
  // pinned file in another folder. With `file`, the path itself is used.
  const links = ['design=Shipping', 'design=/other/Shipping.tqc', "design='R&D'", `file=${folder}/own.tqc`];
  for (const link of links) expect(remote.handleURLOpen(print(`${link}&requestRef=abc`))).toBe(true);
  // A relative path is resolved against the folder handed over with the link.
  remote.handleURLOpen(print('file=sub/near.tqc'), { folder });
  await expectPrinted(shipping, shipping, brand, `${folder}/own.tqc`, join(folder, 'sub/near.tqc'));
  // The reference `abc` of the link isn't kept: each command gets a new one of its own.
  for (const { requestRef } of commands) expect(requestRef).toMatch(/^request-url-[\da-f-]{36}$/);
});

test('a batch link prints in order, up to the first that fails', async () => {
  const batch = (list: unknown) => `tavrel://batch${Buffer.from(JSON.stringify(list)).toString('base64')}`;
  // The list travels as Base64 of JSON, so `&` and `%` need no escaping here. Only the quotes
  // inside the quoted value do.
  const variables = "NAME:'R&D \\'x\\' 100%'";
  expect(remote.handleURLOpen(batch([{ design: 'Shipping', variables }, { design: 'R&D' }]))).toBe(true);
  await expectPrinted(shipping, brand);
  expect(commands[0]!.variables).toEqual({ NAME: "R&D 'x' 100%" });
  // The first entry names no known design, so the second isn't printed either, and the count below
  // stays at the two from before.
  expect(remote.handleURLOpen(batch([{ design: 'No' }, { design: 'Shipping' }]))).toBe(false);
  // Valid JSON, but not a list.
  expect(remote.handleURLOpen(batch({}))).toBe(false);
  expect(log.at(-1)).toBe('Printing Error | Tavrel could not read the print commands of the link.');
  expect(commands).toHaveLength(2);
});

const first = print('design=Shipping');
test.each([
  ['\uFEFF', '\r\n\r', 'hello', 'Unsupported URI on line 3. | Please check the file at PATH.'],
  [
    '',
    '\n',
    print('design=Recent'),
    'Batch file stopped. Unable to process line 2. Design "Recent" must be pinned on the Home Screen. | Please check the file at PATH.',
  ],
  [
    '',
    '\n',
    print('variables=x'),
    `Batch file stopped. Unable to process line 2. Tavrel could not parse the print command. | Received variables: x\n\nOriginal command:\n  ${print('variables=x')}\n\nPlease check the file at PATH.`,
  ],
])('a batch file stops at its first fault (%#)', async (begin, lineBreaks, fault, box) => {
  const path = file('list.tqb', `${begin}${first}${lineBreaks}${fault}\n${first}`);
  // True even for a file that stopped at a fault; the box alone tells of it.
  expect(await remote.openBatchFile(path)).toBe(true);
  expect(log).toEqual([box.replace('PATH', path)]);
  await expectPrinted(shipping);
});

test('a batch file in UTF-16 prints, and one in another character set is told to be saved anew', async () => {
  const link = print("design=Shipping&variables=NAME:'Müller'");
  const utf16 = Buffer.from(`\uFEFF${link}`, 'utf16le');
  // In Latin-1 the `ü` is the single byte FC. The file can't be read as UTF-8 then, and guessing
  // would risk a wrong name on the label.
  for (const bytes of [utf16, Buffer.from(link, 'latin1')]) {
    const path = file('list.tqb');
    writeFileSync(path, bytes);
    await remote.openBatchFile(path);
  }
  // One box and one command for two files: the UTF-16 one printed without complaint, the other one
  // not at all.
  expect(log).toEqual([expect.stringContaining('save the file as UTF-8')]);
  await expectPrinted(shipping);
  expect(commands[0]!.variables).toEqual({ NAME: 'Müller' });
});
