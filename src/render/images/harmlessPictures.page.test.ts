/*
 * Feeds refuseHarmfulPictures saved objects that must be refused, each with the reason expected in
 * the error, and then some that must pass. The pictures are built here as data URIs, so that huge
 * sizes cost no memory.
 */
import { expect, test } from 'vitest';
import { refuseHarmfulPictures } from './harmlessPictures';

/** The head of a PNG file is all that is read of it. */
const png = (width: number, height: number): string => {
  const head = new DataView(new ArrayBuffer(24));
  // Six big-endian numbers of four bytes each, which puts the width at byte 16 and the height at
  // byte 20.
  for (const [at, part] of [0x89504e47, 0x0d0a1a0a, 13, 0x49484452, width, height].entries())
    head.setUint32(at * 4, part);
  return `data:image/png;base64,${btoa(String.fromCharCode(...new Uint8Array(head.buffer)))}`;
};

const svg = (content: string): string =>
  `data:image/svg+xml;base64,${btoa(`<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9">${content}</svg>`)}`;

/** Each group draws the one before it ten times. */
const laughter = Array.from(
  { length: 9 },
  (_, level) => `<g id="a${level + 1}">${`<use href="#a${level}"/>`.repeat(10)}</g>`,
).join('');

const device = '/desktop/read?path=/dev/zero';

// In the last row a group counts 11 parts plus ten times the group before: 1, 21, 221 and so on.
// The fifth group, with 222,221, is already past the limit of 200,000.
test.each<[string, object, string]>([
  ['a file of this computer', { src: device }, 'outside the design'],
  ['an address', { src: 'https://example.com/a.png' }, 'outside the design'],
  ['a file in a clip path', { type: 'rect', clipPath: { type: 'image', src: device } }, 'outside the design'],
  ['a file in a pattern', { type: 'rect', fill: { type: 'pattern', source: device } }, 'outside the design'],
  ['a file in a group', { objects: [{ objects: [{ src: device }] }] }, 'outside the design'],
  ['a file in a filter', { filters: [{ image: { src: device } }] }, 'outside the design'],
  ['a huge picture', { src: png(30_000, 30_000) }, 'larger than any label'],
  [
    'a huge picture in a drawing',
    { src: svg(`<image href="${png(30_000, 30_000)}"/>`) },
    'larger than any label',
  ],
  ['a drawing that repeats itself', { src: svg(`<path id="a0"/>${laughter}`) }, 'too many parts'],
])('%s is not loaded', (_, saved, reason) => {
  expect(() => refuseHarmfulPictures(saved)).toThrow(reason);
});

test('pictures of a design are', () => {
  // Null ends the search, and an array under "path" is skipped as an outline.
  refuseHarmfulPictures({ src: png(5000, 4000), clipPath: null, path: [['M', 0, 0]] });
  refuseHarmfulPictures({ src: svg(`<image href="${png(50, 40)}"/><path id="a"/><use href="#a"/>`) });
});
