import type { Tavrel, TestWindow } from '../e2e/tavrel';

interface TraceEvent {
  readonly name: string;
  readonly pid: number;
  readonly tid: number;
  readonly ts: number;
  /** Processor time in microseconds. */
  readonly tdur?: number;
}

/**
 * Does something in a window, and gives the longest time that its page worked at a stretch: one frame with all that is
 * done for it, or one press of a button. In processor time, for other programs may hold up the page, too.
 */
export const longestWork = async (
  app: Tavrel,
  window: TestWindow,
  act: () => Promise<unknown>,
): Promise<number> => {
  const events: TraceEvent[] = [];
  const traced = new Promise<void>((done) => {
    const listen = (message: unknown) => {
      if (typeof message !== 'string' || !message.includes('"method":"Tracing.')) return;
      const { method, params } = JSON.parse(message);
      if (method === 'Tracing.dataCollected') events.push(...params.value);
      if (method !== 'Tracing.tracingComplete') return;
      app.process.off('message', listen);
      done();
    };
    app.process.on('message', listen);
  });
  const includedCategories = ['disabled-by-default-devtools.timeline', 'blink.user_timing'];
  await app.send('Tracing.start', { traceConfig: { includedCategories, excludedCategories: ['*'] } });
  await window.evaluate(() => performance.mark('begun') && null);
  await act();
  await app.send('Tracing.end');
  await traced;
  const begun = events.find(({ name }) => name === 'begun');
  if (!begun) throw new Error('The browser has traced nothing');
  const tasks = events.filter(
    ({ name, pid, tid, ts }) => name === 'RunTask' && pid === begun.pid && tid === begun.tid && ts > begun.ts,
  );
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000;
};
