import { readdir, rm, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { PREVIEW_PREFIX, previewFolder } from './previewFiles';

const PreviewPdfMaxAgeMs = 7 * 24 * 60 * 60 * 1000;

/** Removes the PDFs of old previews. */
export const cleanupPreviewTempDir = async (): Promise<void> => {
  const folder = await previewFolder();
  const names = await readdir(folder);
  let removed = 0;
  for (const name of names.filter((name) => name.startsWith(PREVIEW_PREFIX) && name.endsWith('.pdf'))) {
    const path = join(folder, name);
    try {
      if (Date.now() - (await stat(path)).mtimeMs <= PreviewPdfMaxAgeMs) continue;
      await rm(path);
      removed++;
    } catch (error) {
      console.warn(`cleanupPreviewTempDir: could not process ${path}: ${(error as Error).message}`);
    }
  }
  if (removed > 0) console.info(`cleanupPreviewTempDir: removed ${removed} old preview file(s)`);
};
