/*
 * Runs a small driver description through readDriverOptions and then through printOptions, to
 * check which choices reach the print. The table gives what the user chose and how the result
 * differs from a plain print, so a new default of printOptions belongs in the common part at the
 * end.
 */
import { expect, test, vi } from 'vitest';
import type { Values } from '../../lib/values';
import type { FinishedDocument } from '../groups';
import { readDriverOptions } from './driverOptions';
import { printOptions } from './printOptions';

vi.spyOn(console, 'info').mockImplementation(() => {});

/**
 * It holds the awkward cases: a default tray that is not among the trays, a two-sided default, and
 * a driver that takes sizes of any measure.
 */
const driver = `*% A printer
*OpenUI *PageSize/Media Size: PickOne
*DefaultPageSize: w288h432
*PageSize w288h432/4x6: "<</PageSize[288 432]>>"
*PageSize A6/A6: ""
*CloseUI: *PageSize
*CustomPageSize True: "pop"
*OpenUI *MediaType/Media: PickOne
*DefaultMediaType: Paper
*MediaType Paper/Paper: ""
*MediaType Film/Film: ""
*CloseUI: *MediaType
*DefaultInputSlot: Unknown
*InputSlot Tray1: ""
*DefaultDuplex: DuplexNoTumble
*Duplex None/Off: ""
*Duplex DuplexNoTumble/Long Edge: ""`;

test("A driver's options: those that matter, with the present choice", () => {
  // Tray1 is false because the default, Unknown, matches no choice. Duplex shows None as present
  // although the driver's default is DuplexNoTumble.
  expect(readDriverOptions(driver)).toEqual({
    PageSize: { w288h432: true, A6: false, Custom: false },
    InputSlot: { Tray1: false },
    Duplex: { None: true, DuplexNoTumble: false },
    MediaType: { Paper: true, Film: false },
  });
  expect(readDriverOptions('')).toEqual({});
});

/**
 * 4 x 6 inches times 25.4.
 */
const labelSize = { media: 'Custom.101.6x152.4mm' };

test.each<[string, Values, Values]>([
  ['nothing', {}, labelSize],
  ['the size of the label', { PageSize: 'Custom' }, labelSize],
  ["a size of the driver's", { PageSize: 'A6' }, { PageSize: 'A6' }],
  ['a size of another printer', { PageSize: 'A3' }, labelSize],
  ["a size of the user's", { PageSize: '__cp_7' }, { media: 'Custom.60x30mm' }],
  ['a size that he has removed', { PageSize: '__cp_8' }, labelSize],
  ['another medium', { MediaType: 'Film' }, { ...labelSize, MediaType: 'Film' }],
  [
    'both sides',
    { Duplex: 'DuplexNoTumble' },
    { ...labelSize, Duplex: 'DuplexNoTumble', sides: 'two-sided-long-edge' },
  ],
  ['a medium of another printer', { MediaType: 'Cloth', Cutter: 'On' }, labelSize],
])('The options of a print whose user chose %s', (_, chosen, expected) => {
  const document = {
    copies: 2,
    width: 4,
    height: 6,
    isPortrait: true,
    config: { CUPS_DRIVER_OPTIONS: chosen },
  };
  const papers = [{ id: '7', name: 'Rack', widthMm: 60, heightMm: 30 }];
  const offered = readDriverOptions(driver);
  // Both papers are offered, but the list above knows only 7, so __cp_8 plays one that was removed
  // after the options were read.
  const withPaper = { ...offered, PageSize: { ...offered.PageSize, __cp_7: false, __cp_8: false } };
  const options = printOptions(document as unknown as FinishedDocument, withPaper, papers);
  // InputSlot is absent, as it has neither a choice of the user nor a present one. The row's own
  // values come last and override these.
  expect(options).toEqual({
    copies: '2',
    collate: 'true',
    'orientation-requested': '3',
    EPLWTapeLength: '152.4',
    MediaType: 'Paper',
    Duplex: 'None',
    sides: 'one-sided',
    ...expected,
  });
});
