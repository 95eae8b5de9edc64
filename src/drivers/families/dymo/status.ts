import { type StatusBit, textsOfBits } from '../../statusBits';
import type { DymoKind } from './kinds';

const labelErrors: readonly StatusBit[] = [
  [0, 0x20, 'Paper out'],
  [0, 0x40, 'Paper jam'],
  [0, 0x80, 'Error'],
];

const tapeErrors: readonly StatusBit[] = [
  [0, 0x10, 'Cutter jammed'],
  [0, 0x04, 'Unknown error'],
];

const HAS_TAPE = 0x40;

/**
 * What keeps a printer from printing, the nearest reason first. A printer that doesn't answer may print all the same; the
 * rolls of a twin printer share an answer, which says nothing of either.
 */
export const dymoError = ({ protocol, rolls }: DymoKind, reply: Uint8Array): string | null => {
  if (reply.length === 0 || protocol === 'numbered' || rolls.length > 1) return null;
  if (protocol === 'classic') return textsOfBits(reply, labelErrors)[0] ?? null;
  return textsOfBits(reply, tapeErrors)[0] ?? (reply[0]! & HAS_TAPE ? null : 'No tape');
};
