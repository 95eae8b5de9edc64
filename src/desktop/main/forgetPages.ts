import { existsSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';

/** Parts of the browser's profile that hold what was typed in pages. */
const KEPT = /session|web data|history|top sites|shortcuts|visited links/i;

/** What stood on labels, names of patients among it, is not kept beside the designs. This program opens its pages itself. */
export const forgetPages = (dataDir: string): void => {
  const profile = join(dataDir, 'Default');
  try {
    if (!existsSync(profile)) return;
    for (const name of readdirSync(profile).filter((name) => KEPT.test(name)))
      rmSync(join(profile, name), { recursive: true, force: true, maxRetries: 3 });
  } catch (error) {
    console.warn('forgetPages:', error);
  }
};
