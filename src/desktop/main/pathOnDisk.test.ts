/*
 * Builds a folder whose names mix composed and decomposed accents, then looks its photo up through
 * paths in either form.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { pathOnDisk } from './pathOnDisk';

test('a name with accents is found whichever way the disk writes it', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-names-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const [own, mac] = [join(folder, 'Büro'.normalize('NFC')), 'Fotos für José'.normalize('NFD')];
  mkdirSync(join(own, mac), { recursive: true });
  const photo = join(own, mac, 'Zoë.png'.normalize('NFD'));
  writeFileSync(photo, '');
  // Neither form matches the whole path, since the outer folder is NFC and the rest NFD: the
  // lookup must climb to a folder that exists and match names downwards.
  for (const form of ['NFC', 'NFD']) expect(await pathOnDisk(photo.normalize(form))).toBe(photo);
  expect(await pathOnDisk(join(own, mac, 'Zoé.png'))).toBe(null);
  expect(await pathOnDisk(join(own, 'None', 'Zoë.png'))).toBe(null);
});
