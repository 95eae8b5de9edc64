/*
 * Runs scripts through `OrvInterpreter` with the real engine, from the source text to the result
 * and logs that come back. The tests cover how values leave the sandbox, the globals, the data
 * rows that are fetched on demand, and the ways a script can fail. Engines are loaded once and
 * shared by all tests, so a test that uses one up has to load again before the next script. Locale
 * and console spy are set anew before each test.
 */
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { wait } from '../lib/promises';
import { setDateLocale } from './dates';
import { setScriptHost } from './scriptHost';
import { loadScripts, OrvInterpreter } from './scripts';

beforeAll(loadScripts);
beforeEach(async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  setDateLocale('en');
  // Scripts that run without a pause share one time limit.
  await wait(0);
});

const run = (source: string, context: object = {}) => new OrvInterpreter(context, source).runSync();
const resultOf = (source: string, context: object = {}) => run(source, context).result;

// Compared as text, since that is how a label prints a result. JSON would turn `0 / 0` into null,
// so it has to leave as the text `NaN`; the null in the list joins as nothing, hence the comma at
// the end of `1,2,3,`.
test.each([
  ['', 'undefined'],
  ['context.result = 5', '5'],
  ['context.result = 0.1 + 0.2', '0.30000000000000004'],
  ['context.result = [1, [2, 3], null]', '1,2,3,'],
  ['context.result = 0 / 0', 'NaN'],
  ['context.result = 2n ** 64n', '18446744073709551616'],
  ['context.result = new Error("no stock")', 'Error: no stock'],
  ['context = { result: "new" }', 'new'],
  ['const list = [[1], [1]]; list.push(list); context.result = list', '1,1,[Circular]'],
  ['const { A = "x" } = {}; context.result = A.padStart(3, "-") + [1, 2].find((n) => n > 1)', '--x2'],
  ['undeclared = 1; context.result = undeclared', '1'],
  ['(async () => { context.result = await "later" })()', 'later'],
  ['context.result = [1, 2, 3].reduce((a, b) => a + b) + [1, 2].slice().length', '8'],
])('%s prints %s', (source, printed) => {
  expect(String(resultOf(source))).toBe(printed);
});

describe('globals', () => {
  test('momentFormat writes the date in the current locale, and now for a text without one', () => {
    vi.useFakeTimers({ now: new Date(2027, 2, 26), toFake: ['Date'] });
    setDateLocale('de');
    const source = 'context.result = ["tomorrow", "nonsense", null].map((text) => momentFormat(text, "LL"))';
    // From March 26, `tomorrow` gives the 27th; a text that is no date and null both fall back to
    // now.
    expect(resultOf(source)).toEqual(['27. März 2027', '26. März 2027', '26. März 2027']);
    expect(() => resultOf('momentFormat(5, "LL")')).toThrow('momentFormat');
    vi.useRealTimers();
  });

  test('files are looked for as named, then beside the design', () => {
    setScriptHost({ existsSync: (path) => path === '/designs/logo.png', computerName: '' });
    const source = 'context.result = fs.existsSync("logo.png")';
    // `logo.png` alone isn't found, so the second look is for `/designs/logo.png`. Without `saved`
    // there is no second look.
    expect(resultOf(source, { saved: { dir: '/designs' } })).toBe(true);
    expect(resultOf(source)).toBe(false);
    expect(resultOf('context.result = fs.existsSync("/designs/logo.png")')).toBe(true);
  });

  test('stringReplaceAll replaces every match', () => {
    // The flags `i` lack a `g`, which is added to make `ig`; `$1` keeps the case of what was
    // matched.
    expect(resultOf('context.result = stringReplaceAll("a-A.b", "(a)", "[$1]", "i")')).toBe('[a]-[A].b');
  });

  test('console.log gives a line each, also those before a failure', () => {
    expect(run('console.log("a", 1, [2]); console.log()').logs).toEqual(['a 1 2', '']);
    const interpreter = new OrvInterpreter({}, 'console.log("before"); missing()');
    expect(() => interpreter.runSync()).toThrow(expect.objectContaining({ name: 'ReferenceError' }));
    // The run threw before it could hand over its lines, so they stay on the interpreter.
    expect(interpreter.logs).toEqual(['before']);
  });

  test('numbers and dates are written as the locale writes them', () => {
    const source = `context.result = [(1234.5).toLocaleString("de"), new Date(2027, 0, 2).toLocaleDateString("en-GB")]`;
    expect(resultOf(source)).toEqual(['1.234,5', '02/01/2027']);
  });

  test('nothing else of the host can be reached', () => {
    const source = `context.result = [typeof process, typeof require, typeof fetch, typeof setTimeout, typeof call,
      typeof console.log.constructor('return this.process')()]`;
    // `call` is a parameter of the prelude and no global. The last entry makes a new function from
    // inside the sandbox, whose `this` is the sandbox's own global object.
    expect(resultOf(source)).toEqual(Array(6).fill('undefined'));
  });
});

describe('data rows', () => {
  const data = Array.from({ length: 1000 }, (_, n) => ({ N: String(n) }));

  // With row 5, the first case joins `5`, `998` and the length 1000 into `59981000`. In the
  // fourth, reversing moves index 3 to 999 - 3 = 996.
  test.each([
    ['context.data[context.row].N + context.data[998].N + context.data.length', '59981000'],
    ['context.data.filter((row) => row.N > 995).map((row) => row.N)', '996,997,998,999'],
    ['context.data[1000] === undefined && Array.isArray(context.data)', 'true'],
    ['(context.data[3].N = "x", context.data.reverse()[996].N)', 'x'],
    [
      '(context.data.length = 2, context.data.push(7), JSON.stringify(context.data))',
      '[{"N":"0"},{"N":"1"},7]',
    ],
    ['Object.keys(context.data).length', '1000'],
    ['context.data.slice(-1)', '[object Object]'],
  ])('%s', (expression, printed) => {
    expect(String(resultOf(`context.result = ${expression}`, { row: 5, data }))).toBe(printed);
    // Rows reach the sandbox as JSON, so a script changes its own copy and the host's row 3 stays
    // as it was.
    expect(data[3]).toEqual({ N: '3' });
  });

  test('rows can be the result', () => {
    // The rows are left out only as the context's own `data`; inside `result` they are written out
    // like any other value.
    expect(run('context.result = { data: context.data }', { data: data.slice(0, 2) })).toEqual({
      result: { data: [{ N: '0' }, { N: '1' }] },
      logs: [],
    });
  });
});

// With an empty context the limit for what is left is 1,000,000 + 4 * 2 = 1,000,008 characters.
// The text of 6e7 fails by its own length, but the list has length 1 and fails only once it is
// written out. In the endless log a line counts 100,001, so the tenth passes 1,000,000.
test.each([
  ['an endless loop', 'while (true);', /steps/],
  ['an endless loop after waiting', '(async () => { await 0; while (true); })()', /steps/],
  ['a loop that catches everything', 'for (;;) try { while (true); } catch {}', /steps/],
  ['an endless search', '/(a+)+$/.exec("a".repeat(40) + "b")', 'RegExp Timeout: /(a+)+$/'],
  [
    'an endless search in a replacement',
    'stringReplaceAll("a".repeat(40) + "b", "(a+)+$", "")',
    'RegExp Timeout: ',
  ],
  ['an endless list', 'const list = []; for (;;) list.push("x".repeat(1000) + list.length)', 'out of memory'],
  ['an endless log', 'for (;;) console.log("x".repeat(100000))', 'too much text'],
  ['endless recursion', 'const again = () => again(); again()', 'stack overflow'],
  [
    'endless nesting',
    'let list = []; for (let i = 0; i < 1e5; i++) list = [list]; String(list)',
    'stack overflow',
  ],
  ['endless brackets', `${'['.repeat(50000)}`, 'stack overflow'],
  ['a result without end', 'context.result = { toString() { while (true); } }', /steps/],
  ['a result of many megabytes', 'context.result = "x".repeat(6e7)', 'context.result is too long'],
  ['a long list of results', 'context.result = ["x".repeat(2e6)]', 'context.result is too long'],
  ['a syntax error', 'context.result = ;', /unexpected token/],
  ['a thrown text', 'throw "no stock"', 'no stock'],
])('%s ends with its error, and the next script runs', async (_, source, message) => {
  expect(() => run(source)).toThrow(message);
  await loadScripts();
  expect(resultOf('context.result = 1 + 1')).toBe(2);
});
