export interface TsplStatus {
  readonly model: string;
  readonly dpi: number;
  readonly error: string | null;
}

export const STATUS_REQUEST = '\r\n~!E\r\n\x1b!S\x1b!D\r\n';

/** Four bytes between STX and ETX. */
export const STATUS = /\x02[\s\S]{4}\x03/g;
const SHORTEST_REPLY = 8;

/** What the bytes between STX and ETX tell, in their order; null is nothing to worry about. */
const meanings: readonly (readonly [string, Readonly<Record<string, string | null>>])[] = [
  ['message byte', { '@': null, F: null, P: null, '`': 'Paused', E: 'Error', L: 'Waiting to take label...' }],
  ['warning byte', { '@': null, H: 'Receive buffer full' }],
  [
    'error byte1',
    {
      '@': null,
      A: 'Print head overheated, contact support',
      B: 'Stepping motor overheated',
      H: 'Cutter jammed',
      P: 'Out of memory',
    },
  ],
  [
    'error byte2',
    {
      '@': null,
      A: 'Paper empty',
      B: 'Paper empty or possible paper jam, reset roll and try calibrating',
      D: 'Ribbon empty',
      H: 'Ribbon jam',
      '`': 'Printer open',
      b: 'Printer open',
    },
  ],
];

/** Finds the status anywhere in the reply. One that is too short to hold any counts as no error. */
export const parseStatus = (model: string, reply: Buffer): TsplStatus => {
  const status = { model, dpi: 300, error: null };
  if (reply.length < SHORTEST_REPLY) {
    console.warn(`${model}: status of ${reply.length} bytes`);
    return status;
  }
  const found = reply.toString('latin1').match(STATUS)?.[0];
  if (!found) throw new Error('malformed status');
  const errors = meanings.map(([name, texts], index) => {
    const value = found[index + 1]!;
    if (!Object.hasOwn(texts, value)) console.warn(`${model}: unknown ${name} ${value.charCodeAt(0)}`);
    return texts[value];
  });
  return { ...status, error: errors.filter(Boolean).join(', ') || null };
};

/** Commands that make the printer answer with KEY=value; */
export const question = (key: string, command: string): string =>
  `OUT "${key}=";\r\n${command}\r\nOUT ";";\r\n`;

/** The first answer to the question, possibly an empty one. */
export const answerTo = (key: string, reply: string, value = '[^;]*'): string => {
  const answer = new RegExp(`${key}=(${value});`).exec(reply)?.[1];
  if (answer === undefined) throw new Error(`could not find ${key}`);
  return answer;
};

/** 0 for a printer that doesn't know its resolution. */
export const dpiAnswerTo = (key: string, reply: string): number =>
  Number.parseInt(answerTo(key, reply, '\\d+\\.*\\d+'), 10);
