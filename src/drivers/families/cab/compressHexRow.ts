/**
 * Packs one picture row into hex text in a single pass: equal neighbours become runs, and the
 * bytes before them wait until a run or the end of the row writes them out.
 */
const HEX = Array.from({ length: 256 }, (_, byte) => byte.toString(16).padStart(2, '0'));

/**
 * A run of 0xff is written as 0x80 plus its length, so 127 is the most that fits a byte.
 */
const LONGEST_RUN = 127;
const LONGEST_LITERAL = 255;

/** One row of a picture as the text that the printer unpacks: runs of equal bytes, and what stands between them. */
export const compressHexRow = (row: Uint8Array): string => {
  let text = '';
  let literal = 0;
  for (let at = 0; at < row.length; ) {
    const byte = row[at]!;
    let end = at + 1;
    while (end < row.length && row[end] === byte) end++;
    if (end - at > 1) {
      // Waiting bytes go first to keep the order: 5a ab ab gives '80 01 5a' and then '00 02 ab'.
      text += literalText(row.subarray(literal, at)) + runText(byte, end - at);
      literal = end;
    }
    at = end;
  }
  return text + literalText(row.subarray(literal));
};

const runText = (byte: number, length: number): string => {
  if (length > LONGEST_RUN) return runText(byte, LONGEST_RUN) + runText(byte, length - LONGEST_RUN);
  if (byte === 0x00) return HEX[length]!;
  return byte === 0xff ? HEX[0x80 + length]! : `00 ${HEX[length]} ${HEX[byte]}`;
};

const literalText = (bytes: Uint8Array): string => {
  if (bytes.length === 0) return '';
  if (bytes.length > LONGEST_LITERAL)
    return literalText(bytes.subarray(0, LONGEST_LITERAL)) + literalText(bytes.subarray(LONGEST_LITERAL));
  let digits = '';
  for (const byte of bytes) digits += HEX[byte];
  return `80 ${HEX[bytes.length]} ${digits}`;
};
