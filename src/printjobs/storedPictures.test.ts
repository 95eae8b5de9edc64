/*
 * Gives three labels in turn to one StoredPictures, with a mocked file writer that records sizes
 * and hands out numbered paths. Recurring large pictures must become files from the second label
 * on, while changing photos and small pictures stay inline.
 */
import { expect, test, vi } from 'vitest';
import { StoredPictures } from './storedPictures';

/**
 * Hoisted because vi.mock moves above the imports.
 */
const written = vi.hoisted(() => [] as string[]);
vi.mock('../desktop/window/files', () => ({
  writeTemp: async (bytes: Uint8Array, ending: string) => {
    written.push(`${bytes.length} ${ending}`);
    return `/tmp/a b/tmp-${written.length}.${ending}`;
  },
}));

const image = (type: string, content: string) => `<image xlink:href="data:image/${type};base64,${content}"/>`;

test('a large picture is written once, when a second label shows it', async () => {
  const [logo, drawing] = [image('png', 'A'.repeat(20_000)), image('svg+xml', 'B'.repeat(40_000))];
  const photo = (label: number) => image('jpeg', String(label).repeat(20_000));
  const small = image('png', 'AAAA');
  const pictures = new StoredPictures();
  const labels = [1, 2, 3].map((label) => logo + photo(label) + small + drawing);
  const named: string[] = [];
  for (const label of labels) named.push(await pictures.nameIn(label));
  const file = (name: string) => `<image xlink:href="stored-picture:%2Ftmp%2Fa%20b%2F${name}"/>`;
  expect(named).toEqual([
    labels[0],
    ...[2, 3].map((label) => file('tmp-1.img') + photo(label) + small + file('tmp-2.svg')),
  ]);
  // Base64 holds three bytes in four characters, so 20,000 characters make 15,000 bytes.
  expect(written).toEqual(['15000 img', '30000 svg']);
});
