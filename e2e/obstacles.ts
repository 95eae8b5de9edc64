/*
 * Runs axe-core inside a window under test and answers its serious and critical findings, one
 * string for each element, so an empty list means none. The script is put into the page first,
 * because the check runs there.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { TestWindow } from './tavrel';

const axe = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

/** What would keep people from using what the window shows now. */
export const obstacles = async (window: TestWindow): Promise<string[]> => {
  await window.send('Runtime.evaluate', { expression: axe });
  return window.evaluate(async () => {
    const { axe } = globalThis as unknown as {
      axe: { run(): Promise<{ violations: { id: string; impact: string; nodes: { html: string }[] }[] }> };
    };
    // What still fades has other colours than it will have.
    const isEndless = (shown: Animation) => shown.effect?.getComputedTiming().endTime === Infinity;
    const fading = document.getAnimations().filter((shown) => !isEndless(shown));
    // The promise of a cancelled animation rejects, which must not end the check.
    await Promise.allSettled(fading.map(({ finished }) => finished));
    const { violations } = await axe.run();
    return violations
      .filter(({ impact }) => impact === 'serious' || impact === 'critical')
      .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`));
  });
};
