/*
 * Checks that the size of a picture is read correctly from the first bytes of each supported
 * format, and that a huge picture is refused by its stated size alone. Some samples are encoded on
 * the spot and the others are embedded as base64, but all are 5 x 3, so one table-driven test
 * covers them. Unequal sides matter: a reader that swapped width and height would fail.
 */
import { PNG } from 'pngjs';
import { encodeImage } from 'utif2';
import { expect, test } from 'vitest';
import { pictureSize, refuseHugePicture } from './pictureSize';

/**
 * Node may place a small buffer inside a larger shared pool, so its byteOffset need not be 0. The
 * samples therefore also need a reader that counts from the start of the view, not of the
 * underlying memory.
 */
const bytes = (base64: string): Uint8Array => Buffer.from(base64, 'base64');

/** Pictures of 5 x 3 dots, as other programs write them. */
test.each<[string, Uint8Array]>([
  ['PNG', PNG.sync.write(new PNG({ width: 5, height: 3 }))],
  ['TIFF', new Uint8Array(encodeImage(new Uint8Array(60), 5, 3))],
  [
    'JPEG',
    bytes(
      '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDAP//////////////////////////////////////////////////////////////////////////////////////2wBDAf//////////////////////////////////////////////////////////////////////////////////////wAARCAADAAUDASIAAhEBAxEB/8QAHwAAAQUBAQEBAQEAAAAAAAAAAAECAwQFBgcICQoL/8QAtRAAAgEDAwIEAwUFBAQAAAF9AQIDAAQRBRIhMUEGE1FhByJxFDKBkaEII0KxwRVS0fAkM2JyggkKFhcYGRolJicoKSo0NTY3ODk6Q0RFRkdISUpTVFVWV1hZWmNkZWZnaGlqc3R1dnd4eXqDhIWGh4iJipKTlJWWl5iZmqKjpKWmp6ipqrKztLW2t7i5usLDxMXGx8jJytLT1NXW19jZ2uHi4+Tl5ufo6erx8vP09fb3+Pn6/8QAHwEAAwEBAQEBAQEBAQAAAAAAAAECAwQFBgcICQoL/8QAtREAAgECBAQDBAcFBAQAAQJ3AAECAxEEBSExBhJBUQdhcRMiMoEIFEKRobHBCSMzUvAVYnLRChYkNOEl8RcYGRomJygpKjU2Nzg5OkNERUZHSElKU1RVVldYWVpjZGVmZ2hpanN0dXZ3eHl6goOEhYaHiImKkpOUlZaXmJmaoqOkpaanqKmqsrO0tba3uLm6wsPExcbHyMnK0tPU1dbX2Nna4uPk5ebn6Onq8vP09fb3+Pn6/9oADAMBAAIRAxEAPwCSiiigD//Z',
    ),
  ],
  [
    'progressive JPEG',
    bytes(
      '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDAP//////////////////////////////////////////////////////////////////////////////////////2wBDAf//////////////////////////////////////////////////////////////////////////////////////wgARCAADAAUDASIAAhEBAxEB/8QAFQABAQAAAAAAAAAAAAAAAAAAAAL/xAAUAQEAAAAAAAAAAAAAAAAAAAAA/9oADAMBAAIQAxAAAAGgf//EABQQAQAAAAAAAAAAAAAAAAAAAAD/2gAIAQEAAQUCf//EABQRAQAAAAAAAAAAAAAAAAAAAAD/2gAIAQMBAT8Bf//EABQRAQAAAAAAAAAAAAAAAAAAAAD/2gAIAQIBAT8Bf//EABQQAQAAAAAAAAAAAAAAAAAAAAD/2gAIAQEABj8Cf//EABQQAQAAAAAAAAAAAAAAAAAAAAD/2gAIAQEAAT8hf//aAAwDAQACAAMAAAAQA//EABQRAQAAAAAAAAAAAAAAAAAAAAD/2gAIAQMBAT8Qf//EABQRAQAAAAAAAAAAAAAAAAAAAAD/2gAIAQIBAT8Qf//EABQQAQAAAAAAAAAAAAAAAAAAAAD/2gAIAQEAAT8Qf//Z',
    ),
  ],
  ['GIF', bytes('R0lGODdhBQADAIEAAP///wAAAAAAAAAAACwAAAAABQADAAAICAABCBxIsGBAADs=')],
  [
    'BMP',
    bytes(
      'Qk1KAAAAAAAAAD4AAAAoAAAABQAAAAMAAAABAAEAAAAAAAwAAADEDgAAxA4AAAIAAAACAAAAAAAAAP///wD4AAAA+AAAAPgAAAA=',
    ),
  ],
  ['lossless WebP', bytes('UklGRh4AAABXRUJQVlA4TBEAAAAvBIAAAAfQ//73v/+BiOh/AAA=')],
  ['lossy WebP', bytes('UklGRiQAAABXRUJQVlA4IBgAAAAwAQCdASoFAAMADMDOJaQAA3AA/uuuAAA=')],
  [
    'WebP with a profile',
    bytes(
      'UklGRkwAAABXRUJQVlA4WAoAAAAIAAAABAAAAgAAVlA4IBgAAAAwAQCdASoFAAMAAUAmJaQAA3AA/vz0AABFWElGDgAAAE1NACoAAAAIAAAAAAAA',
    ),
  ],
  [
    'AVIF',
    bytes(
      'AAAAIGZ0eXBhdmlmAAAAAGF2aWZtaWYxbWlhZk1BMUIAAADrbWV0YQAAAAAAAAAhaGRscgAAAAAAAAAAcGljdAAAAAAAAAAAAAAAAAAAAAAOcGl0bQAAAAAAAQAAAB5pbG9jAAAAAEQAAAEAAQAAAAEAAAETAAAAJQAAAChpaW5mAAAAAAABAAAAGmluZmUCAAAAAAEAAGF2MDFDb2xvcgAAAABqaXBycAAAAEtpcGNvAAAAFGlzcGUAAAAAAAAABQAAAAMAAAAQcGl4aQAAAAADCAgIAAAADGF2MUOBAAwAAAAAE2NvbHJuY2x4AAEADQAGgAAAABdpcG1hAAAAAAAAAAEAAQQBAoMEAAAALW1kYXQSAAoIGAhk0QENBoQyFxTHh4ZlAgggnlAAAAD2b2M9SPG6ZHSs',
    ),
  ],
])('the size of a %s file', (_, file) => {
  expect(pictureSize(file)).toMatchObject({ width: 5, height: 3 });
  // Cuts the file at every length from 0 to one byte short. The results are ignored, because a cut
  // behind the size fields still gives 5 x 3 and an earlier one may give null. What counts is that
  // no cut throws or keeps a reader looping.
  for (let length = 0; length < file.length; length++) pictureSize(file.subarray(0, length));
});

test('a picture of more dots than any label has is refused', () => {
  const file = PNG.sync.write(new PNG({ width: 1, height: 1 }));
  refuseHugePicture(file);
  // Bytes 16 and 20 hold width and height in a PNG. Overwriting them claims 900,000,000 dots,
  // above the limit of 100,000,000, without building such a picture. The header's checksum no
  // longer fits, which doesn't matter as the size reader doesn't check it.
  file.writeUInt32BE(30_000, 16);
  file.writeUInt32BE(30_000, 20);
  expect(() => refuseHugePicture(file)).toThrow('30000 x 30000');
});
