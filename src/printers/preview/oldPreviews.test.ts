import { mkdtempSync, readdirSync, utimesSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';

const folder = mkdtempSync(join(tmpdir(), 'previews-'));
vi.stubEnv('TAVREL_DATA', folder);
const { cleanupPreviewTempDir } = await import('./oldPreviews');
const { previewFolder } = await import('./previewFiles');

test('previews go after a week', async () => {
  const previews = await previewFolder();
  const add = (name: string, days: number): void => {
    const path = join(previews, name);
    writeFileSync(path, '');
    const time = Date.now() / 1000 - days * 24 * 3600;
    utimesSync(path, time, time);
  };
  add('tv-preview-a.pdf', 8);
  add('tv-preview-b.pdf', 6);
  add('somebody else.pdf', 8);
  await cleanupPreviewTempDir();
  expect(readdirSync(previews).sort()).toEqual(['somebody else.pdf', 'tv-preview-b.pdf']);
});
