import { joinBytes } from '../../raster';

export interface ArgoxStatus {
  readonly model: string;
  readonly dpi: number;
  readonly error: string | null;
}

export const STATUS_REQUEST = joinBytes('\r\nUS\r\n');

const NAK = 0x15;

const errors: Readonly<Record<number, string>> = {
  1: 'Bad Command',
  3: 'Bad barcode',
  4: 'Memory full',
  6: 'RS232 fault',
  7: 'Media out',
};

/** Whatever a printer answers but a refusal with a reason means that it is ready. */
export const argoxStatus = (productName: string, reply: Uint8Array): ArgoxStatus => ({
  model: productName || 'Unknown',
  dpi: productName.includes('-3') ? 300 : 203,
  error: reply.length === 2 && reply[0] === NAK ? (errors[reply[1]!] ?? 'Unknown') : null,
});
