import { readBixolon } from './bixolon';
import { readBrother } from './brother';
import { readCab } from './cab';
import { readDymo } from './dymo';
import { readEpl } from './epl';
import { readEzpl } from './ezpl';
import type { PrintedLabel } from './printedLabel';
import { readSbpl } from './sbpl';
import { readSeiko } from './seiko';
import { readTspl } from './tspl';
import { readZpl } from './zpl';

/** What the reader must know of a printer because its jobs don't tell. */
export interface PrintHead {
  readonly dpi: number;
  /** The bytes that a DYMO label printer takes for each row. */
  readonly rowBytes?: number;
}

type Reader = (bytes: Uint8Array, head: PrintHead) => PrintedLabel;

const zplOr =
  (read: Reader): Reader =>
  (bytes, head) =>
    Buffer.from(bytes).includes('CT~~CD') ? readZpl(bytes) : read(bytes, head);

/** The reader of each family, by the name of its printer source. */
export const readers: Readonly<Record<string, Reader>> = {
  BROTHER: readBrother,
  TSC: readTspl,
  cab: readCab,
  ZEBRA: zplOr(readEpl),
  SATO: zplOr(readSbpl),
  BIXOLON: readBixolon,
  GoDEX: readEzpl,
  Phomemo: readTspl,
  ROLLO: readTspl,
  DYMO: (bytes, { rowBytes = 84 }) => readDymo(bytes, rowBytes),
  IDPRT: readTspl,
  SII: (bytes, { dpi }) => readSeiko(bytes, dpi),
  FourB: readTspl,
  Argox: readEpl,
};
