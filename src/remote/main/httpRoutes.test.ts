import { existsSync, mkdtempSync, rmdirSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PNG } from 'pngjs';
import { beforeEach, expect, test, vi } from 'vitest';
import { packChangedDots } from '../../lib/changedDots';
import { COLOR_MODE, COLOR_MODE_FULL } from '../../model/constants';
import { PrintJobRecord } from '../../model/records';
import { CommandWarning } from '../command';
import type { RequestAnswer } from './command';
import { type HttpCommand, type OnCommand, printApi } from './httpRoutes';

const commands: HttpCommand[] = [];
let onCommand: OnCommand | null;

beforeEach(() => {
  commands.length = 0;
  vi.spyOn(console, 'error').mockImplementation(() => {});
  onCommand = async (_method, _command, fields): Promise<RequestAnswer> => {
    commands.push(fields);
    const { design } = fields;
    if (design === 'Warned') throw new CommandWarning("variable 'X' not found in design");
    if (design === 'Broken') throw new Error('Printer busy');
    if (fields.printer !== undefined) return {};
    const config = { [COLOR_MODE]: COLOR_MODE_FULL };
    const image = new Uint8Array([9, 8, 7, 255, 0, 0, 0, 0]);
    return {
      picture: {
        ...PrintJobRecord({ imageWidth: 2, imageHeight: 1, config }),
        changes: packChangedDots(image, 2),
      },
    };
  };
});

const api = printApi(() => onCommand);
const get = (path: string) => api.request(`/api/v1/${path}`);
const post = (path: string, body: unknown) =>
  api.request(`/api/v1/${path}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: typeof body === 'string' ? body : JSON.stringify(body),
  });

const copiesFault = 'copies must be an integer between 1-9999';

test.each<[string, number, unknown]>([
  ['print', 400, { error: 'design missing' }],
  ['print?design=A', 400, { error: 'variables (RJSON) OR rows required' }],
  ["print?design=A&rows=1&variables=N:'x'", 400, { error: 'variables (RJSON) OR rows required' }],
  ['print?design=A&rows=1&printer=P&copies=0', 400, { error: copiesFault }],
  ['print?design=A&rows=1&printer=P&copies=10000', 400, { error: copiesFault }],
  ['print?design=A&rows=1&printer=P&copies={QTY}', 200, { success: true }],
  ['print?design=A&rows=1&printer=', 200, { success: true }],
  ['print?design=A&rows=1&skip=0', 400, { error: 'skip must be an integer between 1-9999' }],
  ['print?design=A&rows=1&tuneX=501', 400, { error: 'tuneX must be an integer between -500 and 500' }],
  [
    'print?design=A&rows=1&requestRef=a%20b',
    400,
    {
      error: 'REQUEST_REF_INVALID: requestRef must be 1-128 characters; allowed: A-Z a-z 0-9 . _ - :',
    },
  ],
  ["print?design=A&variables=[{N:'a'},{N:'b'}]", 400, { error: 'unsupported imageData request' }],
  ['print?design=Warned&rows=1', 400, { warning: "variable 'X' not found in design" }],
  ['print?design=Broken&rows=1', 500, { error: 'Printer busy' }],
  ['pdf?design=A&rows=1&printer=', 400, { error: 'printer param is not supported on /api/v1/pdf' }],
  ['pdf?design=A&rows=1', 500, { error: 'PDF generation failed: no output file produced' }],
  ["print?design=A&variables=N:'M%FCller'", 400, { error: expect.stringContaining('%C3%BC') }],
  ['batch', 400, 'payload missing'],
  [`batch?payload=${btoa('{}')}`, 400, 'payload must be array'],
  [`batch?payload=${btoa('null')}`, 400, 'payload missing'],
  ['batch?payload=x', 400, 'unknown payload error'],
])('GET %s', async (path, status, body) => {
  const response = await get(path);
  expect(response.status).toBe(status);
  expect(await response.json()).toEqual(body);
});

test('a request without a printer gets the picture of the label', async () => {
  const response = await get('print?design=A&rows=1');
  expect(response.headers.get('Content-Type')).toBe('image/png');
  const { width, data } = PNG.sync.read(Buffer.from(await response.arrayBuffer()));
  // Paper is white underneath, for programs that drop the transparency.
  expect([width, ...data]).toEqual([2, 9, 8, 7, 255, 255, 255, 255, 0]);
});

test('a PDF is sent whole, and its file is removed, also when nobody reads it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'pdf-'));
  const pdfPath = join(folder, 'a.pdf');
  onCommand = async () => ({ pdfPath });
  for (const isRead of [true, false]) {
    writeFileSync(pdfPath, 'x'.repeat(1_000_000));
    const response = await get('pdf?design=A&rows=ALL');
    expect(response.headers.get('Content-Type')).toBe('application/pdf');
    if (isRead) expect((await response.arrayBuffer()).byteLength).toBe(1_000_000);
    else await response.body?.cancel();
    await vi.waitFor(() => expect(existsSync(pdfPath)).toBe(false));
  }
  rmdirSync(folder);
});

test('the fields of a body hold over those of the query, and only known ones go on', async () => {
  const fields = {
    variables: { NAME: 'Ann' },
    rotate: 'yes',
    reloadData: '1',
    skip: 'x',
    sets: 2,
    file: '/a',
  };
  const response = await post('print?design=A&printer=P&requestRef=__proto__', { ...fields, printer: 'Q' });
  expect(await response.json()).toEqual({ success: true });
  expect(commands).toEqual([
    {
      requestRef: '__proto__',
      design: 'A',
      printer: 'Q',
      variables: { NAME: 'Ann' },
      rows: undefined,
      skip: 'x',
      copies: 1,
      window: undefined,
      rotate: false,
      ignoreWarnings: undefined,
      reloadData: true,
      tuneX: undefined,
      tuneY: undefined,
    },
  ]);
});

test('a batch runs in order, and a fault is the result of its own item', async () => {
  const payload = ['A', 'Broken', undefined, 'B'].map((design) => ({ design, rows: '1' }));
  const response = await post('batch', { payload });
  expect(await response.json()).toEqual([
    { success: true },
    { error: 'Printer busy' },
    { error: 'design missing' },
    { success: true },
  ]);
  expect(commands.map(({ design }) => design)).toEqual(['A', 'Broken', 'B']);
});

const deep = '['.repeat(100_000) + ']'.repeat(100_000);

test.each<[type: string, body: string, answer: object]>([
  ['application/json; charset=windows-1252', 'M\xfcller \x80', { success: true }],
  ['application/json', 'M\xfcller', { error: expect.stringContaining('charset=windows-1252') }],
  ['application/json; charset=klingon', 'Mu', { error: expect.stringContaining('KLINGON') }],
  // What curl sends for "-d" alone.
  ['application/x-www-form-urlencoded', 'M\xc3\xbcller \xe2\x82\xac', { success: true }],
])('a name of a body of %s (%#) prints as it was meant, or not at all', async (type, name, answer) => {
  const body = Buffer.from(`{"design":"A","printer":"P","variables":{"NAME":"${name}"}}`, 'latin1');
  const response = await api.request('/api/v1/print', {
    method: 'POST',
    headers: { 'Content-Type': type },
    body,
  });
  expect(await response.json()).toEqual(answer);
  expect(commands.map(({ variables }) => variables)).toEqual(
    'success' in answer ? [{ NAME: 'Müller €' }] : [],
  );
});

test.each([
  [
    'print?design=A',
    'rows=2',
    400,
    { error: expect.stringMatching(/^The request body is not valid JSON: /) },
  ],
  ['print?design=A&rows=1', '{"rows": 2', 400, { error: expect.stringContaining('at position 10') }],
  [
    'print?design=A&rows=1',
    `{"design":"A","rows":${deep}}`,
    400,
    { error: 'The command is nested too deeply.' },
  ],
  ['print?design=A&rows=1', 'sent by till 4', 200, { success: true }],
])(
  'a body that is no command says nothing beside an address that is one (%#)',
  async (path, body, ...answer) => {
    const response = await api.request(`/api/v1/${path}`, { method: 'POST', body });
    expect([response.status, await response.json()]).toEqual(answer);
  },
);

test('who sends a form reads how a command is sent', async () => {
  const body = new URLSearchParams({ design: 'A', variables: '{"NAME":"Ann"}' });
  const response = await api.request('/api/v1/print', { method: 'POST', body });
  expect((await response.json()).error).toContain('a form. Send {"design"');
});

test('a body that is no JSON is refused, and any web page may ask', async () => {
  expect((await post('print', '{')).status).toBe(400);
  const headers = { Origin: 'https://shop.example', 'Access-Control-Request-Method': 'POST' };
  const preflight = await api.request('/api/v1/print', { method: 'OPTIONS', headers });
  expect(preflight.headers.get('Access-Control-Allow-Origin')).toBe('*');
});
