/*
 * Reads an EPL job back into a label: settings, one picture, perhaps more settings, and the number
 * of copies. Settings are kept under their command letters, a later one replacing an earlier, and
 * give the paper's size and the picture's origin.
 */
import { JobText } from './jobText';
import { blankPaper, type PrintedLabel, printRows, turnedByHalf } from './printedLabel';

/**
 * GW and P are not in this list, so reading settings stops in front of the picture and the copies.
 */
const SETTINGS = /(Q|q|Z|JF|O|R|f|N)([^\r\n]*)\r?\n/y;

/** EPL2 and the kindred language of Argox. Its clear bits print. */
export const readEpl = (bytes: Uint8Array): PrintedLabel => {
  const job = new JobText(bytes);
  const settings: Record<string, string> = {};
  const readSettings = () => {
    for (let found = job.match(SETTINGS); found; found = job.match(SETTINGS)) settings[found[0]!] = found[1]!;
  };
  readSettings();
  const [x, y, rowBytes, height] = job.expect(/GW(\d+),(\d+),(\d+),(\d+),/y).map(Number) as [
    number,
    number,
    number,
    number,
  ];
  const rows = job.take(rowBytes * height);
  job.expect(/\r?\n/y);
  readSettings();
  const [copies] = job.expect(/P(\d+)(?:\r\n|\n\n)$/y);
  const [left, top] = settings.R!.split(',').map(Number) as [number, number];
  // "Q799,24" gives 799 rows. Without Q the paper ends with the picture.
  const length = Number(settings.Q?.split(',')[0] ?? top + y + height);
  const paper = printRows(blankPaper(Number(settings.q), length), rows, rowBytes, {
    x: left + x,
    y: top + y,
    inkBit: 0,
  });
  // ZT: the printer begins with the end of the label.
  return { ...(settings.Z === 'T' ? turnedByHalf(paper) : paper), copies: Number(copies), settings };
};
