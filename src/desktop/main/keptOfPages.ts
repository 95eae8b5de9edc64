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
  removeMemoryDumps(dataDir);
  try {
    for (const name of readdirSync(profile).filter((name) => kept.test(name)))
      rmSync(join(profile, name), { recursive: true, force: true, maxRetries: 3 });
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    if (code !== 'ENOENT') console.warn(`removeKeptOfPages: ${message}`);
  }
};

const dumps = (dataDir: string): string => join(dataDir, 'Dumps');

/**
 * The memory of a page that died holds the same. The browser wants a folder for it that it can write to, else it doesn't
 * start. Once it runs, the folder can go, and nothing is written any more.
 */
export const memoryDumpsOf = (dataDir: string): NodeJS.ProcessEnv =>
  process.platform === 'linux' ? { BREAKPAD_DUMP_LOCATION: dumps(dataDir) } : {};

export const removeMemoryDumps = (dataDir: string): void => {
  try {
    rmSync(dumps(dataDir), { recursive: true, force: true, maxRetries: 3 });
  } catch (error) {
    console.warn('removeMemoryDumps:', error);
  }
};
