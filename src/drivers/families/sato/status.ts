import { bytesToHex, joinBytes } from '../../raster';

export interface SATOStatus {
  readonly model: string;
  readonly dpi: number;
  readonly error: string | null;
  /** Speaks ZPL II instead of SATO's language. */
  readonly wsHybrid: boolean;
}

export const STATUS_REQUEST = joinBytes('\x01MG\x05');

const DEFAULT_DPI = 203;
const REPLY_BYTES = 59;

const errors: Readonly<Record<string, string>> = {
  ...Object.fromEntries(['0', '1', '2', '3', '4'].map((state) => [state, 'Offline, press button'])),
  b: 'Head open',
  c: 'Paper end',
  d: 'Ribbon end',
  e: 'Media error',
  f: 'Sensor error',
  g: 'Head error',
  j: 'Cutter error',
  k: 'Other error',
};

/** A reply that can't be read says nothing against the printer. */
export const satoStatus = (model: string, reply: Buffer): SATOStatus => {
  const unknown = { model, dpi: DEFAULT_DPI, error: null, wsHybrid: false };
  if (reply.length < REPLY_BYTES) {
    const preview = bytesToHex(reply.subarray(0, 32));
    console.error(`SATO status of "${model}" has only ${reply.length} bytes: 0x${preview}`);
    return unknown;
  }
  const parts = statusParts(reply);
  if (!parts) {
    console.error('SATO status does not match start/end text');
    return unknown;
  }
  return {
    ...unknown,
    dpi: parts.settings[1] === 1 ? 300 : DEFAULT_DPI,
    error: errors[parts.text[2]!] ?? null,
  };
};

/** Whether the printer has said what it is. */
export const isSatoStatus = (reply: Buffer): boolean =>
  reply.length >= REPLY_BYTES && statusParts(reply) !== null;

/** The answer to the identification request. A printer that gives none is taken for one without a status. */
export const hybridStatus = (productName: string, answer: Buffer): SATOStatus => {
  const fields = answer.toString().trim().split(',');
  if (fields.length > 2)
    return {
      model: fields[0]!,
      dpi: Number.parseInt(fields[2]!, 10) || DEFAULT_DPI,
      error: null,
      wsHybrid: true,
    };
  console.error(`SATO printer "${productName}" gives no status`);
  return { model: productName || 'SATO', dpi: DEFAULT_DPI, error: null, wsHybrid: false };
};

const STX = 0x02;
const ETX = 0x03;

/** A status text of 25 characters and a block of 30 bytes, each framed, come in either order. */
const statusParts = (reply: Buffer): { text: string; settings: Uint8Array } | null => {
  const isFramed = (firstLength: number) =>
    reply[0] === STX && reply[firstLength + 1] === ETX && reply[firstLength + 2] === STX && reply[58] === ETX;
  if (isFramed(25)) return { text: reply.toString('latin1', 1, 26), settings: reply.subarray(28, 58) };
  if (isFramed(30)) return { text: reply.toString('latin1', 33, 58), settings: reply.subarray(1, 31) };
  return null;
};
