import { existsSync, watch } from 'node:fs';
import { basename, dirname, join } from 'node:path';

/** Calls back when the pages have been built anew. */
export const whenRebuilt = (pages: string, reload: () => void): void => {
  let timer: NodeJS.Timeout | undefined;
  // The build replaces the folder, so its parent is watched.
  watch(dirname(pages), { recursive: true }, (_event, name) => {
    if (!name?.startsWith(basename(pages))) return;
    clearTimeout(timer);
    timer = setTimeout(() => existsSync(join(pages, 'index.html')) && reload(), 150);
  }).unref();
};
