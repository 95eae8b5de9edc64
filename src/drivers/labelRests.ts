import type { LabelRest } from './usb/protocol';

/**
 * What each printer language takes for the rest of a label that was cut off. Most printers forget that label when the
 * next one begins; those that print row by row have to feed it out.
 */
export const labelRests = {
  brother: { filler: '\0', end: '\x1b@' },
  cab: { filler: '\r' },
  dymo: { filler: '\x1b', end: '@\x1bE' },
  epl: { filler: '\r\n' },
  escPos: { filler: '\0', end: '\x1dVA\0' },
  ezpl: { filler: '\r\n', end: '~S,CANCEL\r\n' },
  sbpl: { filler: '\0' },
  seiko: { filler: '\0', end: '\x0c' },
  tspl: { filler: '\r\n' },
  zpl: { filler: '\n', end: '~JX\n' },
} as const satisfies Readonly<Record<string, LabelRest>>;
