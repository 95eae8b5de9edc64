import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { forgetOldest } from '../../lib/forgetOldest';
import { ownTemporary } from '../../model/main/printJobTransfer';
import { STORED_PICTURE } from '../../model/packedPicture';
import { PdfPicture } from './pdfPicture';
import { pngForPdf } from './pngForPdf';

// A browser takes longer to unpack and pack the pictures of a label than to draw all the rest of it, and its documents
// hold them once a pass. So it gets a stand-in for each that the document can take as it is: four dots, whose colours
// tell which picture comes in their place. All others it fetches by their numbers, once a pass.

/** A picture of some labels: ready for the document, or the file that the browser fetches. */
type VectorPicture = PdfPicture | { readonly file: Buffer };

export interface WithoutPictures {
  readonly svg: string;
  readonly pictures: ReadonlyMap<number, VectorPicture>;
  /** How much memory it takes with the pictures that no label before it had. */
  readonly bytes: number;
}

const PICTURE = /xlink:href="data:([^",;]*);base64,([^"]*)"/g;
const STORED = new RegExp(`xlink:href="${STORED_PICTURE}([^"]*)"`, 'g');

/** What is drawn through a filter comes out as dots, in which no stand-in is found again. */
const FILTER = /filter[:=]|<(?:mask|pattern)\b/;

const MOST_KNOWN = 1000;

interface Known {
  readonly number: number;
  readonly picture: VectorPicture;
}

/** The pictures of one document, each known by its content: most stand on every label. */
export class VectorPictures {
  private readonly known = new Map<string, Known>();
  private count = 0;

  /** The label with stand-ins and addresses in place of its pictures. */
  async takeFrom(svg: string): Promise<WithoutPictures> {
    const pictures = new Map<number, VectorPicture>();
    const isFiltered = FILTER.test(svg);
    let bytes = 0;
    const counted = (file: Buffer): Buffer => {
      bytes += file.length;
      return file;
    };
    const placed = ({ number, picture }: Known, ending: string): string => {
      pictures.set(number, picture);
      const address = picture instanceof PdfPicture ? standInFor(number) : `${FILES}${number}${ending}`;
      return `xlink:href="${address}"`;
    };
    const stored = new Map<string, Known>();
    for (const [, path] of svg.matchAll(STORED))
      stored.set(path!, await this.storedPicture(decodeURIComponent(path!), isFiltered, counted));
    const without = svg
      .replace(PICTURE, (_, type: string, content: string) => {
        const key = createHash('sha1').update(content).digest('base64');
        const file = () => counted(Buffer.from(content, 'base64'));
        return placed(this.pictureOf(key, isFiltered, file), type === SVG_TYPE ? SVG_ENDING : '');
      })
      .replace(STORED, (_, path: string) =>
        placed(stored.get(path)!, path.endsWith(SVG_ENDING) ? SVG_ENDING : ''),
      );
    return { svg: without, pictures, bytes: bytes + without.length };
  }

  clear(): void {
    this.known.clear();
  }

  private async storedPicture(
    path: string,
    isFiltered: boolean,
    counted: (file: Buffer) => Buffer,
  ): Promise<Known> {
    const file = this.known.has(`${isFiltered} ${path}`) ? null : await readFile(ownTemporary(path));
    return this.pictureOf(path, isFiltered, () => counted(file!));
  }

  private pictureOf(name: string, isFiltered: boolean, file: () => Buffer): Known {
    const key = `${isFiltered} ${name}`;
    const known = this.known.get(key);
    // The last ones used are kept.
    this.known.delete(key);
    const entry = known ?? { number: this.count++ % 2 ** 24, picture: read(file(), isFiltered) };
    this.known.set(key, entry);
    forgetOldest(this.known, MOST_KNOWN);
    return entry;
  }
}

const read = (file: Buffer, isFiltered: boolean): VectorPicture => {
  const png = isFiltered ? null : pngForPdf(file);
  return png ? new PdfPicture(png.width, png.height, png.stored) : { file };
};

const SVG_TYPE = 'image/svg+xml';
const SVG_ENDING = '.svg';
const FILES = '/picture/';

/** The number of the picture at an address of the page. */
export const numberOfFile = (path: string): number =>
  path.startsWith(FILES) ? Number.parseInt(path.slice(FILES.length), 10) : Number.NaN;

/** No picture of a label has these colours side by side and nothing else. */
const MARK = [0x5a, 0x13, 0xc7, 0x2e, 0xb4, 0x69];

const coloursOf = (number: number): number[] => {
  const parts = [number >> 16, (number >> 8) & 0xff, number & 0xff];
  return [...MARK, ...parts, ...parts.map((part) => 0xff - part)];
};

export const STAND_IN = { width: MARK.length / 3 + 2, height: 1 };

/** The number that a stand-in's colours tell; null for any other picture of its size. */
export const numberOfStandIn = (colours: Uint8Array): number | null => {
  const number = ((colours[6] ?? 0) << 16) | ((colours[7] ?? 0) << 8) | (colours[8] ?? 0);
  return Buffer.from(coloursOf(number)).equals(colours) ? number : null;
};

const BITMAP_HEADER = 54;

const standInFor = (number: number): string => {
  const colours = coloursOf(number);
  const bitmap = Buffer.alloc(BITMAP_HEADER + colours.length);
  bitmap.write('BM', 'latin1');
  bitmap.writeUInt32LE(bitmap.length, 2);
  bitmap.writeUInt32LE(BITMAP_HEADER, 10);
  bitmap.writeUInt32LE(40, 14);
  bitmap.writeInt32LE(STAND_IN.width, 18);
  bitmap.writeInt32LE(STAND_IN.height, 22);
  bitmap.writeUInt16LE(1, 26);
  bitmap.writeUInt16LE(24, 28);
  // Bitmaps have blue first.
  for (const [at, colour] of colours.entries()) bitmap[BITMAP_HEADER + at - (at % 3) + 2 - (at % 3)] = colour;
  return `data:image/bmp;base64,${bitmap.toString('base64')}`;
};
