/*
 * Runs the preview cleanup twice on real files with made-up sizes and ages, the second time with a
 * smaller limit.
 */
import { mkdtempSync, readdirSync, truncateSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';

const folder = mkdtempSync(join(tmpdir(), 'previews-'));
// Set before the modules load; static imports would run ahead of it.
vi.stubEnv('TAVREL_DATA', folder);
const { cleanupPreviewTempDir } = await import('./oldPreviews');
const { previewFolder } = await import('./previewFiles');

test('the oldest previews go when they take too much room, and never those of the last minutes', async () => {
  const previews = await previewFolder();
  const add = (name: string, hours: number, bytes: number): void => {
    const path = join(previews, name);
    writeFileSync(path, '');
    truncateSync(path, bytes);
    const time = Date.now() / 1000 - hours * 3600;
    utimesSync(path, time, time);
  };
  add('tv-preview-a.pdf', 8 * 24, 1);
  add('tv-preview-b.pdf', 5, 400);
  add('tv-preview-c.pdf', 4, 400);
  add('tv-preview-d.pdf', 3, 400);
  add('tv-preview-e.pdf', 0, 500);
  add('somebody else.pdf', 5, 9000);
  // Counted from the newest, e and d make 900 bytes; c brings 1300, over the limit, so c and
  // everything older go.
  await cleanupPreviewTempDir(1000);
  expect(readdirSync(previews).sort()).toEqual(['somebody else.pdf', 'tv-preview-d.pdf', 'tv-preview-e.pdf']);
  // Now e alone exceeds the limit, but its age is under ten minutes.
  await cleanupPreviewTempDir(100);
  expect(readdirSync(previews)).toContain('tv-preview-e.pdf');
});
