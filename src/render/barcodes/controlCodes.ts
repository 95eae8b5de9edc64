/** A character that can't be typed, offered for insertion into barcode data as a caret and its value. */
export interface ControlCode {
  /**
   * The character's code in decimal, filled up with zeros to three digits and without the caret.
   */
  readonly value: string;
  readonly name: string;
  readonly description: string;
}

/**
 * The place in this list is the character's code, from 0 for NUL to 31 for US. A row that is
 * added, removed or moved gives all rows behind it another value.
 */
const names = [
  ['NUL', 'Null'],
  ['SOH', 'Start of Heading'],
  ['STX', 'Start of Text'],
  ['ETX', 'End of Text'],
  ['EOT', 'End of Transmission'],
  ['ENQ', 'End of Query'],
  ['ACK', 'Acknowledge'],
  ['BEL', 'Beep'],
  ['BS', 'Backspace'],
  ['HT', 'Horizontal Tab'],
  ['LF', 'Line Feed'],
  ['VT', 'Vertical Tab'],
  ['FF', 'Form Feed'],
  ['CR', 'Carriage Return'],
  ['SO', 'Shift Out'],
  ['SI', 'Shift In'],
  ['DLE', 'Data Link Escape'],
  ['DC1', 'Device Control 1'],
  ['DC2', 'Device Control 2'],
  ['DC3', 'Device Control 3'],
  ['DC4', 'Device Control 4'],
  ['NAK', 'Negative Ack'],
  ['SYN', 'Syncronize'],
  ['ETB', 'End of Transmission Block'],
  ['CAN', 'Cancel'],
  ['EM', 'End of Medium'],
  ['SUB', 'Substitute'],
  ['ESC', 'Escape'],
  ['FS', 'File Separator'],
  ['GS', 'Group Separator'],
  ['RS', 'Record Separator'],
  ['US', 'Unit Separator'],
] as const;

/**
 * The index becomes the value: HT is the tenth row, so its code is 9 and its value "009".
 */
export const NonPrintableASCII: readonly ControlCode[] = names.map(([name, description], code) => ({
  value: String(code).padStart(3, '0'),
  name,
  description,
}));
