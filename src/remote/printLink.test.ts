/*
 * Checks how print links become payloads: a table of queries with the fields expected of each, or
 * null where the link can't be read, and then links that are broken or very long.
 */
import { expect, test } from 'vitest';
import { workOf } from '../lib/testing/main/workOf';
import { ParseURLToPayload } from './printLink';

test.each<[string, object | null]>([
  // What stands in quotes doesn't end a value.
  ["design=A&variables={NAME:'A&B=1#+?'}&copies=2", { variables: { NAME: 'A&B=1#+?' }, copies: '2' }],
  ['variables={NAME:A&B}', null],
  ["variables=NAME:'Ann',QTY:2", { variables: { NAME: 'Ann', QTY: 2 } }],
  // Numbers print as they are written.
  [
    "variables=SSCC:395212345678901238,PIN:007,LOT:1E5,PRICE:12.50,QTY:2.0,A:'1.50'",
    { variables: { SSCC: '395212345678901238', PIN: '007', LOT: '1E5', PRICE: '12.50', QTY: 2, A: '1.50' } },
  ],
  ["variables=[{NAME:'A'},{NAME:'B'}]", { variables: [{ NAME: 'A' }, { NAME: 'B' }] }],
  ["variables={NAME:'O\\'Brien'}", { variables: { NAME: "O'Brien" } }],
  ["variables={NAME:'C:\\\\images\\\\new'}", { variables: { NAME: 'C:\\images\\new' } }],
  ["variables={NAME:'R\\&D \\\\&'}", { variables: { NAME: 'R&D \\&' } }],
  ['variables=Ann', null],
  ["variables=N:{first:'Ann'}", null],
  ["variables=N:'a'&variables=N:'b'", null],
  ['design=A&?&rows=1', null],
  ['variables=', { variables: '' }],
  ['variables=%7B%22NAME%22%3A%22100%25%22%7D', { variables: { NAME: '100%' } }],
  ['printer=\'My \\& Printer\'&rows="1-3"', { printer: 'My & Printer', rows: '1-3' }],
  ['rotate&ignoreWarnings=yes', { rotate: null, ignoreWarnings: true }],
  ['design=A+B%20C&design=D&rotate=no&command=x', { design: ['A B C', 'D'], rotate: false }],
  ["design=\"O'Brien\"&file='R&D.tqc'", { design: "O'Brien", file: 'R&D.tqc' }],
  ["design=O'Brien&requestRef=__proto__", { design: "O'Brien", requestRef: '__proto__' }],
])('the link %s', (query, fields) => {
  // Compares only the fields that a row names. The command comes from the host part of the link,
  // so it stays "print" even where the query says command=x.
  const payload = ParseURLToPayload(`tavrel://print?${query}`);
  if (fields) expect(payload).toMatchObject({ command: 'print', ...fields });
  else expect(payload).toBeNull();
});

test('a link that is no URL is null, and a long one is read at once', () => {
  expect(ParseURLToPayload('tavrel://pr int')).toBeNull();
  const work = workOf(() => {
    // The first quote is never closed, and 200,000 escaped ones follow. quotedRuns remembers that
    // this kind has no end; searching again from each of them would take some 20 billion steps.
    ParseURLToPayload(`tavrel://print?design='${"\\'".repeat(200_000)}`);
    // One key repeated 200,000 times: its values must be added to a single list, not copied into a
    // new one each time.
    ParseURLToPayload(`tavrel://print?${'a&'.repeat(200_000)}`);
  });
  expect(work).toBeLessThan(1000);
});
