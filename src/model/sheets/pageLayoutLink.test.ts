/*
 * Sends page layouts through a link and back, then feeds the decoder payloads that it must refuse.
 * Refusal means null, whether decoding throws or the lengths fail a check.
 */
import { expect, test, vi } from 'vitest';
import {
  decodePayload,
  embedSheetPayloadInURL,
  encodePayload,
  parseSheetPayloadFromURL,
} from './pageLayoutLink';
import { AllSheets } from './templates';

vi.spyOn(console, 'warn').mockImplementation(() => {});

/**
 * The cast lets incomplete and wrong layouts through the encoder's type. The result is the bare
 * payload, without the link's prefix.
 */
const linkOf = (layout: unknown): string => encodePayload(layout as never);

test('a layout comes back from its link', () => {
  for (const { sheet, label } of AllSheets) {
    const link = embedSheetPayloadInURL(encodePayload({ sheet, label }));
    expect(decodePayload(parseSheetPayloadFromURL(link)!)).toEqual({ sheet, label });
  }
  expect(parseSheetPayloadFromURL('tavrel://print/x')).toBeNull();
});

test('lengths as texts and missing lengths are read', () => {
  const sheet = { scale: '1', width: 8.5, height: '11', marginRight: null };
  // Number texts are converted; a null margin and the missing gaps become 0, so the page counts as
  // spaced, not centred.
  const layout = decodePayload(linkOf({ sheet, label: { width: 2, height: 1 } }));
  expect(layout).toMatchObject({
    sheet: { scale: 1, width: 8.5, height: 11, marginRight: 0, colSpacing: 0 },
    label: { width: 2, height: 1, roundness: 0 },
  });
});

/**
 * A valid page and label; the cases below spoil one of them at a time.
 */
const page = { width: 8.5, height: 11 };
const label = { width: 2, height: 1 };

test('a label that fills its page comes along, whatever the margins', () =>
  expect(
    decodePayload(linkOf({ sheet: { width: 4, height: 6, marginTop: 0.2 }, label: { width: 4, height: 6 } })),
  ).toMatchObject({ sheet: { marginTop: 0.2 }, label: { width: 4, height: 6 } }));

// The first two throw while decoding. Lengths above 200, endless ones included, turn into NaN,
// which fails each comparison. Margins of 5 + 5 leave 8.5 - 10 = -1.5 inches, and a label of 9
// exceeds 8.5 + 0.035.
test.each([
  ['a broken percent sequence', '%zz'],
  ['no JSON', btoa('hello')],
  ['no label', linkOf({ sheet: page })],
  ['a label without width', linkOf({ sheet: page, label: { ...label, width: 0 } })],
  ['a page of 1e9 inches', linkOf({ sheet: { ...page, width: 1e9 }, label })],
  ['an endless margin', linkOf({ sheet: { ...page, marginTop: '1e999' }, label })],
  ['a label that nobody could see', linkOf({ sheet: page, label: { width: 2, height: 0.0001 } })],
  ['margins wider than the page', linkOf({ sheet: { ...page, marginLeft: 5, marginRight: 5 }, label })],
  ['a label larger than the page', linkOf({ sheet: page, label: { ...label, width: 9 } })],
  ['dust for labels', linkOf({ sheet: page, label: { width: 1e-6, height: 1e-6 } })],
])('no layout: %s', (_, payload) => {
  expect(decodePayload(payload)).toBeNull();
});
