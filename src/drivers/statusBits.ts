/** Byte of a status, bit in it, and what the bit tells when it is set. */
export type StatusBit = readonly [byte: number, bit: number, text: string];

/** What the set bits tell, in the order of the table. A byte that the printer did not send has none. */
export const textsOfBits = (status: Uint8Array, table: readonly StatusBit[]): string[] =>
  table.filter(([byte, bit]) => (status[byte] ?? 0) & bit).map(([, , text]) => text);
