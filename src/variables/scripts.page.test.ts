/*
 * Runs real scripts in the page's engine: first one that uses the globals, then four that go past
 * a bound. Each of those must fail with its own message and leave the page able to run the first
 * one again.
 */
import { expect, test } from 'vitest';
import { setScriptHost } from './scriptHost';
import { loadScripts, OrvInterpreter } from './scripts';

// What the page's own engine and loader decide; everything else is tested in Node.
test('scripts run in the page with their globals and their bounds', async () => {
  await loadScripts();
  setScriptHost({ existsSync: (path) => path === '/here', computerName: '' });
  const run = (source: string) => new OrvInterpreter({ data: [{ N: 'x' }] }, source).runSync().result;
  const globals = `context.result = [context.data[0].N, momentFormat('1/2/2027', 'LL'), fs.existsSync('/here'),
    stringReplaceAll('a.a', 'a', 'b')].join()`;
  expect(run(globals)).toBe('x,January 2, 2027,true,b.b');
  for (const [source, message] of [
    ['while (true);', /steps/],
    ['/(a+)+$/.exec("a".repeat(40) + "b")', 'RegExp Timeout: /(a+)+$/'],
    ['const list = []; for (;;) list.push("x".repeat(1000) + list.length)', 'out of memory'],
    ['let list = []; for (let i = 0; i < 1e5; i++) list = [list]; String(list)', 'stack overflow'],
  ] as const) {
    expect(() => run(source)).toThrow(message);
    // A failure can cost the pool an engine, so it is filled up again before the next run.
    await loadScripts();
    expect(run(globals)).toContain('x,');
  }
});
