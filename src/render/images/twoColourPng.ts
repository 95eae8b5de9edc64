/*
 * Writes a PNG by hand: dots become rows of single bits, which are compressed and wrapped into
 * chunks together with a palette of two entries. A dot of a third colour ends the work before
 * anything is compressed. Transparency counts as part of a colour, since whole dots are compared
 * as 32-bit numbers.
 */
import { zlibSync } from 'fflate';
import { joined } from '../../lib/bytes';
import { base64OfBytes } from './base64';

/**
 * The address of a PNG of a picture in at most two colours, as barcodes are, each dot `times` as large: one bit a dot takes
 * a tenth of the browser's own time. Null for any other picture.
 */
export const twoColourPng = ({ width, height, data }: ImageData, times = 1): string | null => {
  const dots = new Uint32Array(data.buffer, data.byteOffset, data.length / 4);
  const first = dots[0]!;
  const second = dots.find((dot) => dot !== first) ?? first;
  // Each row begins with a filter byte, left at 0 for none. Width 10 at 3 times needs 30 bits, so
  // 1 + 4 bytes.
  const rowBytes = 1 + Math.ceil((width * times) / 8);
  const rows = new Uint8Array(rowBytes * height * times);
  for (let y = 0, at = 0; y < height; y++) {
    const start = y * times * rowBytes;
    for (let x = 0; x < width; x++, at++) {
      const dot = dots[at]!;
      if (dot === first) continue;
      if (dot !== second) return null;
      // The leftmost dot is the highest bit. With x = 3 and times = 3, bits 9 to 11 are set: 0x70
      // in the second byte.
      for (let bit = x * times; bit < (x + 1) * times; bit++)
        rows[start + 1 + (bit >> 3)]! |= 0x80 >> (bit & 7);
    }
    for (let copy = 1; copy < times; copy++)
      rows.copyWithin(start + copy * rowBytes, start, start + rowBytes);
  }
  // Gives back red, green, blue and alpha in the order they were read, whatever the machine's byte
  // order.
  const colours = [first, second].map((dot) => new Uint8Array(Uint32Array.of(dot).buffer));
  const header = new Uint8Array(13);
  const numbers = new DataView(header.buffer);
  numbers.setUint32(0, width * times);
  numbers.setUint32(4, height * times);
  header.set([1, INDEXED], 8);
  const png = [
    Uint8Array.from(SIGNATURE),
    ...chunk('IHDR', header),
    ...chunk('PLTE', Uint8Array.from(colours.flatMap((colour) => [...colour.subarray(0, 3)]))),
    ...chunk(
      'tRNS',
      Uint8Array.from(colours, (colour) => colour[3]!),
    ),
    ...chunk('IDAT', zlibSync(rows)),
    ...chunk('IEND', new Uint8Array()),
  ];
  return `data:image/png;base64,${base64OfBytes(joined(png))}`;
};

const SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];
const INDEXED = 3;

const chunk = (name: string, content: Uint8Array): Uint8Array[] => {
  // The checksum covers the name and the content, but not the length.
  const named = joined([Uint8Array.from(name, (letter) => letter.charCodeAt(0)), content]);
  return [bigEndian(content.length), named, bigEndian(crc32(named))];
};

const bigEndian = (number: number): Uint8Array => {
  const bytes = new Uint8Array(4);
  new DataView(bytes.buffer).setUint32(0, number);
  return bytes;
};

/** The checksum that PNG files have. */
const crc32 = (bytes: Uint8Array): number => {
  let sum = -1;
  for (const byte of bytes) {
    sum ^= byte;
    for (let bit = 0; bit < 8; bit++) sum = (sum >>> 1) ^ (sum & 1 ? 0xedb88320 : 0);
  }
  return ~sum >>> 0;
};
