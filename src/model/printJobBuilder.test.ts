/*
 * Checks what `buildPrintJob` derives from its parts: the file name, the label's place in the
 * print run, the counters and the id.
 */
import { expect, test } from 'vitest';
import type { Values } from '../lib/values';
import { buildPrintJob, type PrintJobParts } from './printJobBuilder';
import { LabelConfigRecord, PrinterRecord, PrintQueueRecord } from './records';

/**
 * `parts` is spread last, so a case can replace any default, even `labelConfig`.
 */
const build = (printerConfig: Values = {}, parts: Partial<PrintJobParts> = {}) =>
  buildPrintJob({
    printer: PrinterRecord({ id: 'MockImage' }),
    image: null,
    imageWidth: 10,
    imageHeight: 10,
    svg: null,
    labelConfig: LabelConfigRecord({ printerConfig }),
    printQueue: PrintQueueRecord(),
    variables: {},
    ...parts,
  });

// The limit counts bytes, not letters: 127 ü take 254 bytes in UTF-8, and 112 take exactly the 224
// allowed.
test.each([
  ['Order {NO}.', 'Order A74'],
  ['{TV:$ROW}', '0'],
  ['a/../b', 'a..b'],
  ['AUX', ''],
  ['aux .', ''],
  ['con.txt', ''],
  ['..', ''],
  ['ü'.repeat(127), 'ü'.repeat(112)],
  [undefined, null],
])('file name %j', (name, expected) => {
  const variables = { NO: 'A:7/4', 'TV:$ROW': 0 };
  expect(build({ MOCK_SAVE_FILENAME: name }, { variables }).config.MOCK_SAVE_FILENAME).toBe(expected);
});

// What is left includes the label being built, so with 1 left no more follow.
test.each([
  [0, 3, true, true],
  [0.5, 2, false, true],
  [0.9, 1, false, false],
  [null, null, true, false],
])('spooled %s with %s left: first %s, more %s', (spoolingProgress, spoolingRemaining, first, more) => {
  const job = build({}, { printQueue: { spoolingProgress, spoolingRemaining } });
  expect([job.isFirstLabel, job.moreLabelsToPrint]).toEqual([first, more]);
});

// Only the row counters go at 0, so A keeps its 0. Copy 1 of 2 stays, as both copy counters must
// be 1 to go.
test('counters that say nothing are left out', () => {
  const keysOf = (variables: Values) => Object.keys(build({}, { variables }).variables!);
  expect(keysOf({ 'TV:$ROW': 0, 'TV:$ROWS': 0, 'TV:$COPY': 1, 'TV:$COPIES': 1, A: 0 })).toEqual(['A']);
  expect(keysOf({ 'TV:$ROW': 1, 'TV:$COPY': 1, 'TV:$COPIES': 2 })).toHaveLength(3);
});

test('a remote command gives all its jobs its reference', () => {
  expect(build({}, { requestRef: 'ref', copies: 0 })).toMatchObject({ id: 'ref', copies: 1, totalCopies: 1 });
  expect(build().id).not.toBe(build().id);
});
