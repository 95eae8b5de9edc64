import type { PrinterSource } from './contract';
import { ArgoxSource } from './families/argox/argox';

/** All families of USB printers, in the order in which their printers are listed. */
export const usbSources: readonly PrinterSource[] = [ArgoxSource];
