import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { workOf } from '../../lib/testing/main/workOf';
import { LogFile, reportUncaughtError } from './logging';
import { withoutSecrets } from './loggingSecrets';

afterEach(() => {
  vi.restoreAllMocks();
});

test('Lines tell the milliseconds since the line before, in four characters', () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-log-'));
  const log = new LogFile(join(folder, 'main.log'));
  const start = Date.now();
  log.write('info', 'first', start);
  log.write('warn', 'second', start + 7);
  log.write('error', 'third', start + 7 + 12345);
  const lines = readFileSync(join(folder, 'main.log'), 'utf8').split('\n');
  rmSync(folder, { recursive: true });
  expect(lines[1]).toMatch(/warn\s+7 \| second$/);
  expect(lines[1]).toContain('   7 | second');
  expect(lines[2]).toContain(' 2345 | third');
});

test.runIf(existsSync('/dev/full'))('A full disk does not stop who logs', () => {
  expect(() => new LogFile('/dev/full').write('info', 'saved')).not.toThrow();
});

test.each([
  ['read EIO in Printer', true],
  ['write EPIPE', false],
  ['Label has more than 20 characters', false],
])('An uncaught "%s" is shown: %s', async (message, isShown) => {
  const logged = vi.spyOn(console, 'info').mockImplementation(() => {});
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const show = vi.fn(async () => {});
  await reportUncaughtError(new Error(message), show);
  expect(show).toHaveBeenCalledTimes(isShown ? 1 : 0);
  if (!isShown) expect(logged).toHaveBeenCalledWith('Ignoring last error');
});

test.each([
  ['GET https://ann:geheim@host/a?token=geheim&row=3', 'GET https://***@host/a?token=***&row=3'],
  ['{"apiKey":"geheim","name":"Ann"}', '{"apiKey":***,"name":"Ann"}'],
  ['{\\"password\\":\\"geheim\\",\\"x\\":1}', '{\\"password\\":***,\\"x\\":1}'],
  ['Authorization: Bearer geheim', 'Authorization: ***'],
  [`png data:image/png;base64,${'iVBORw0KGgo'.repeat(50)}`, 'png data:image/png;base64,(550 characters)'],
  ['{"accessToken": "geh eim", "x": 1}', '{"accessToken": ***, "x": 1}'],
  ['{"password":"ge\'he\\"im","x":1}', '{"password":***,"x":1}'],
  ['{"password":"geheim\\\\","x":1}', '{"password":***,"x":1}'],
  ['{\\"password\\":\\"ge\\\\\\"heim\\",\\"x\\":1}', '{\\"password\\":***,\\"x\\":1}'],
  ["{ password: 'ge\"heim', x: 1 }", '{ password: ***, x: 1 }'],
  ['?password=ge"h\'e,im&x=1', '?password=***&x=1'],
  ['link tavrel://integration/client/geheim', 'link tavrel://integration/client/***'],
  ['printing 3 labels of Shelf.tqc', 'printing 3 labels of Shelf.tqc'],
  ['open a\n2027-03-18 info | forged\r\n\x1b[2J.tqc', 'open a\\n2027-03-18 info | forged\\n\\u001b[2J.tqc'],
  ['Error: no paper\n    at print (a.js:1)', 'Error: no paper\n    at print (a.js:1)'],
])('%s', (line, written) => {
  expect(withoutSecrets(line)).toBe(written);
});

test.each(['\\', '"', "'", 'a', '://a:', 'token=', 'token"'])('A long run of %s takes no time', (part) => {
  const work = workOf(() => {
    withoutSecrets(part.repeat(1e6));
    withoutSecrets(part.repeat(10_000));
  });
  expect(work).toBeLessThan(500);
});
