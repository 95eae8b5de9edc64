/*
 * Pins the texts that users read when drawing fails: formatError strips the renderer's names from
 * a message, and explainedFailure replaces messages that don't help.
 */
import { expect, test } from 'vitest';
import { explainedFailure, formatError } from './barcodeErrors';

// In the third row the routine's name and the line after the break go, and the trimmed parts are
// joined by a bare colon, hence "999:Unrecognised".
test.each([
  ['bwipp.code39badCharacter#10257: Code 39 must contain only digits', 'Code 39 must contain only digits'],
  ['bwip-js: bar code text not specified.', 'Barcode text not specified.'],
  ['bwipp.GS1unknownAI#3870: AI 999: Unrecognised AI\n  at x', 'AI 999:Unrecognised AI'],
  [
    'bwipp.qrcodeNoValidSymbol#27542: Maximum length exceeded or invalid content',
    'Maximum length exceeded or invalid content. Try increasing fixed size.',
  ],
  ["Cannot read properties of undefined (reading 'x')", 'Error'],
])('%s', (message, text) => {
  expect(formatError(new Error(message))).toBe(text);
});

test('failures that say little are explained', () => {
  const explain = (message: string, options = {}) => explainedFailure(new Error(message), options).message;
  expect(explain("bwipp.GS1aiMissingOpenParen#2949: AIs must start with '('")).toMatch(
    'GS1 data must use valid',
  );
  const tooLong = 'bwipp.datamatrixNoValidSymbol#25890: Maximum length exceeded or invalid size';
  expect(explain(tooLong, { version: '10x10' })).toMatch(
    'Data exceeds the capacity of the selected dimensions',
  );
  // Without a fixed version there is no size to increase, so the message stays.
  expect(explain(tooLong)).toBe(tooLong);
  // The digits before the last, 0931234502001, have the weighted sum 50, which gives the check
  // digit 0.
  expect(
    explain('bwipp.GS1badChecksum#3300: AI 01: Bad checksum', { text: '(10)A1(01)09312345020012' }),
  ).toBe('The number behind (01) has a wrong digit. If only the last one is wrong, it must be 0');
  // In 8006 the check digit isn't last, so none is suggested.
  expect(
    explain('bwipp.GS1badChecksum#3300: AI 8006: Bad checksum', { text: '(8006)095212345432120102' }),
  ).toBe('The number behind (8006) has a wrong digit');
  expect(explain('Image size over default limit')).toMatch('Choose a smaller scale');
});
