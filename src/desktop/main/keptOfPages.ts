import { readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';

/** Parts of the browser's profile that hold what was typed in pages, and what they were called. */
const kept = /session|web data|history|top sites|favicons|shortcuts|visited links/i;

/**
 * The browser keeps its pages to open them again after its end. This program does that itself, and what stood on labels,
 * names of patients among it, is nobody's business after that.
 */
export const removeKeptOfPages = (dataDir: string): void => {
  const profile = join(dataDir, 'Default');
  try {
    for (const name of readdirSync(profile).filter((name) => kept.test(name)))
      rmSync(join(profile, name), { recursive: true, force: true, maxRetries: 3 });
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    if (code !== 'ENOENT') console.warn(`removeKeptOfPages: ${message}`);
  }
};

/** The memory of a page that died holds the same. Where nobody can make a file, the browser doesn't write it down. */
export const withoutMemoryDumps: NodeJS.ProcessEnv =
  process.platform === 'linux' ? { BREAKPAD_DUMP_LOCATION: '/proc/self' } : {};
