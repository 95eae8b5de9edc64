/*
 * Checks `isCutOff` on whole pictures of each kind that it knows by its first bytes. Every case is
 * decoded from base64 and judged three times: as it is, with nine zero bytes behind it, and
 * shortened to four fifths.
 */
import { PNG } from 'pngjs';
import { expect, test } from 'vitest';
import { isCutOff } from './cutOffPicture';

// A progressive JPEG holds several scans, while `jpegEnds` walks only to the first one and then
// looks for the end marker from behind.
test.each([
  ['PNG', PNG.sync.write(new PNG({ width: 9, height: 9 })).toString('base64')],
  [
    'JPEG',
    '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDAFA3PEY8MlBGQUZaVVBfeMiCeG5uePWvuZHI////////////////////////////////////////////////////2wBDAVVaWnhpeOuCguv/////////////////////////////////////////////////////////////////////////wAARCAAQABADASIAAhEBAxEB/8QAHwAAAQUBAQEBAQEAAAAAAAAAAAECAwQFBgcICQoL/8QAtRAAAgEDAwIEAwUFBAQAAAF9AQIDAAQRBRIhMUEGE1FhByJxFDKBkaEII0KxwRVS0fAkM2JyggkKFhcYGRolJicoKSo0NTY3ODk6Q0RFRkdISUpTVFVWV1hZWmNkZWZnaGlqc3R1dnd4eXqDhIWGh4iJipKTlJWWl5iZmqKjpKWmp6ipqrKztLW2t7i5usLDxMXGx8jJytLT1NXW19jZ2uHi4+Tl5ufo6erx8vP09fb3+Pn6/8QAHwEAAwEBAQEBAQEBAQAAAAAAAAECAwQFBgcICQoL/8QAtREAAgECBAQDBAcFBAQAAQJ3AAECAxEEBSExBhJBUQdhcRMiMoEIFEKRobHBCSMzUvAVYnLRChYkNOEl8RcYGRomJygpKjU2Nzg5OkNERUZHSElKU1RVVldYWVpjZGVmZ2hpanN0dXZ3eHl6goOEhYaHiImKkpOUlZaXmJmaoqOkpaanqKmqsrO0tba3uLm6wsPExcbHyMnK0tPU1dbX2Nna4uPk5ebn6Onq8vP09fb3+Pn6/9oADAMBAAIRAxEAPwA3YUA/Lk0h54I/EinbQev86byMDqKAP//Z',
  ],
  [
    'progressive JPEG',
    '/9j/4AAQSkZJRgABAQAAAQABAAD/2wBDAFA3PEY8MlBGQUZaVVBfeMiCeG5uePWvuZHI////////////////////////////////////////////////////2wBDAVVaWnhpeOuCguv/////////////////////////////////////////////////////////////////////////wgARCAAQABADASIAAhEBAxEB/8QAFQABAQAAAAAAAAAAAAAAAAAAAQD/xAAUAQEAAAAAAAAAAAAAAAAAAAAA/9oADAMBAAIQAxAAAAGEP//EABQQAQAAAAAAAAAAAAAAAAAAACD/2gAIAQEAAQUCH//EABQRAQAAAAAAAAAAAAAAAAAAAAD/2gAIAQMBAT8Bf//EABQRAQAAAAAAAAAAAAAAAAAAAAD/2gAIAQIBAT8Bf//EABQQAQAAAAAAAAAAAAAAAAAAACD/2gAIAQEABj8CH//EABcQAAMBAAAAAAAAAAAAAAAAABARIVH/2gAIAQEAAT8hcwIf/9oADAMBAAIAAwAAABBz/8QAFBEBAAAAAAAAAAAAAAAAAAAAAP/aAAgBAwEBPxB//8QAFBEBAAAAAAAAAAAAAAAAAAAAAP/aAAgBAgEBPxB//8QAGhABAAMBAQEAAAAAAAAAAAAAAQAhMRGBsf/aAAgBAQABPxCgHTG6T1Jw79lnDSf/2Q==',
  ],
  [
    'WebP',
    'UklGRkQAAABXRUJQVlA4IDgAAADQAQCdASoQABAADMDOJaQAAi4LEaO4AADNTzYmqh4KbJNeHG9hn0O1fm5CLbFYqkRthIWOpvQAAA==',
  ],
  [
    'BMP',
    'Qk1+AAAAAAAAAD4AAAAoAAAAEAAAABAAAAABAAEAAAAAAEAAAADEDgAAxA4AAAIAAAACAAAAAAAAAP///wBT1QAArCoAAFfVAADVoAAAWysAALUqAABIlQAAqnUAAKmlAADIaQAAG4oAADJVAABtqQAAkSoAAL1uAABaqAAA',
  ],
])('a %s is whole with whatever follows it, and cut off in its middle', (_, base64) => {
  const picture = Buffer.from(base64, 'base64');
  expect(isCutOff(picture)).toBe(false);
  // PNG chunks are followed no further than IEND, the search in a JPEG steps back over the zeros,
  // and WebP and BMP may need fewer bytes than the file has.
  expect(isCutOff(Buffer.concat([picture, Buffer.alloc(9)]))).toBe(false);
  // `subarray` drops the fraction of the index and shares its memory, so the missing bytes still
  // lie behind the cut. `isCutOff` has to keep its views within `byteLength`, or it would find the
  // end there.
  expect(isCutOff(picture.subarray(0, picture.length * 0.8))).toBe(true);
});
