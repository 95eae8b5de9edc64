import type { Values } from '../../lib/values';
import { BARCODE_QRCODE, Barcodes } from './symbologies';

export const FIX_QRCODE_HALF_SIZE = 'FIX_QRCODE_HALF_SIZE';
/** Set for a print only, which any barcode with modules of an odd number of dots may need. */
export const HALF_SIZE = 'HALF_SIZE';

/** Whether a barcode counts its module scale in half pixels, as all new QR codes do. */
export const isHalfSize = (options: Values): boolean =>
  options[HALF_SIZE] === true ||
  (options.bcid === Barcodes.get(BARCODE_QRCODE)?.bcid && options[FIX_QRCODE_HALF_SIZE] === true);

/** Set for a print only: a barcode of half size is drawn with one dot a module, however large its modules are. */
export const DOT_A_MODULE = 'DOT_A_MODULE';

/** How many dots of a label one dot of the drawing covers on each side. */
export const enlargementOf = (options: Values): number =>
  options[DOT_A_MODULE] && isHalfSize(options) && Number.isInteger(options.scale) ? options.scale : 1;

/** How many dots of its stored picture one dot of the drawing is: designs hold all the dots that its size says. */
export const storedEnlargementOf = (options: Values): number =>
  enlargementOf(options) * (isHalfSize(options) ? 2 : 1);
