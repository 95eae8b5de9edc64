import { readdir, rm, stat, statfs } from 'node:fs/promises';
import { join } from 'node:path';
import { PREVIEW_PREFIX, previewFolder } from './previewFiles';

const PreviewPdfMaxAgeMs = 7 * 24 * 60 * 60 * 1000;
/** Somebody may still look at these, and the newest are just being written. */
const IN_USE_MS = 10 * 60 * 1000;

interface Preview {
  readonly path: string;
  readonly size: number;
  readonly age: number;
}

/** Removes the PDFs of old previews, and the oldest of those that take too much room. */
export const cleanupPreviewTempDir = async (mostBytes?: number): Promise<void> => {
  const folder = await previewFolder();
  const names = await readdir(folder).catch(() => []);
  const now = Date.now();
  const found: Preview[] = [];
  for (const name of names.filter((name) => name.startsWith(PREVIEW_PREFIX) && name.endsWith('.pdf'))) {
    const path = join(folder, name);
    const about = await stat(path).catch(() => null);
    if (about) found.push({ path, size: about.size, age: now - about.mtimeMs });
  }
  const leaving = tooMany(found, mostBytes ?? (await shareOfDisk(folder, found)));
  let removed = 0;
  for (const { path } of leaving) {
    try {
      await rm(path);
      removed++;
    } catch (error) {
      console.warn(`cleanupPreviewTempDir: could not process ${path}: ${(error as Error).message}`);
    }
  }
  if (removed > 0) console.info(`cleanupPreviewTempDir: removed ${removed} old preview file(s)`);
};

const tooMany = (previews: readonly Preview[], mostBytes: number): Preview[] => {
  let taken = 0;
  return previews
    .toSorted((a, b) => a.age - b.age)
    .filter(({ size, age }) => {
      taken += size;
      return age > PreviewPdfMaxAgeMs || (taken > mostBytes && age > IN_USE_MS);
    });
};

/** Of a small disk, or of the memory where temporary files lie there, previews take a quarter at most. */
const shareOfDisk = async (folder: string, previews: readonly Preview[]): Promise<number> => {
  const { bavail, bsize } = await statfs(folder);
  return (bavail * bsize + previews.reduce((sum, { size }) => sum + size, 0)) / 4;
};
