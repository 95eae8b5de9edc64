import { JobText } from './jobText';
import { blankPaper, type PrintedLabel, printRows, turnedByHalf } from './printedLabel';

const SETTINGS = /(SIZE|SET \w+|SETC \w+|REFERENCE|DIRECTION|GAP|SHIFT|OFFSET|DENSITY|SPEED) ([^\r\n]+)\r\n/y;

/** The language of TSC, 4B, tovik, IDPRT, Phomemo and Rollo. Its clear bits print. */
export const readTspl = (bytes: Uint8Array): PrintedLabel => {
  const job = new JobText(bytes);
  const settings: Record<string, string> = {};
  while (!job.match(/CLS\r\n/y)) {
    if (job.match(/\r\n/y)) continue;
    const [name, value] = job.expect(SETTINGS) as [string, string];
    settings[name] = value;
  }
  const [x, y, rowBytes, height] = job.expect(/BITMAP (\d+),(\d+),(\d+),(\d+),0,/y).map(Number) as [
    number,
    number,
    number,
    number,
  ];
  const rows = job.take(rowBytes * height);
  const [sets, copies] = job.expect(/\r\nPRINT (\d+),(\d+)\r\n$/y).map(Number) as [number, number];
  const [left, top] = (settings.REFERENCE ?? '0,0').split(',').map(Number) as [number, number];
  const paper = printRows(blankPaper(left + x + rowBytes * 8, top + y + height), rows, rowBytes, {
    x: left + x,
    y: top + y,
    inkBit: 0,
  });
  // In direction 0 the printer begins with the end of the label.
  return { ...(settings.DIRECTION === '0,0' ? turnedByHalf(paper) : paper), copies: sets * copies, settings };
};
