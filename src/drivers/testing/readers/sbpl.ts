/*
 * Rebuilds the printed label from a SATO job, failing where a required part doesn't match.
 * Settings come first, then one picture, then the copy count.
 */
import { JobText } from './jobText';
import { blankPaper, type PrintedLabel, printRows, turnedByHalf } from './printedLabel';

const SETTINGS = /\x1b(PH|IG|A1|CS|#E|A3|V|H)([^\x1b]+)/y;

/** SATO's language: the printer begins with the end of the label. */
export const readSbpl = (bytes: Uint8Array): PrintedLabel => {
  const job = new JobText(bytes);
  job.expect(/\x02\x1bA(?=\x1b)/y);
  const settings: Record<string, string> = {};
  for (let found = job.match(SETTINGS); found; found = job.match(SETTINGS)) settings[found[0]!] = found[1]!;
  // A job without A1 fails here too, as the test then sees the text "undefined".
  if (!/^\d{8}$/.test(settings.A1!)) job.fail(`follows the label size ${settings.A1}`);
  // Both numbers count in eights: 010 and 005 give 80 x 40 dots in 400 bytes.
  const [rowBytes, rowGroups] = job.expect(/\x1bGB(\d{3})(\d{3})/y).map(Number) as [number, number];
  const rows = job.take(rowBytes * rowGroups * 8);
  const [copies] = job.expect(/\x1bQ(\d+)\x1bZ\x03$/y);
  const paper = printRows(blankPaper(rowBytes * 8, rowGroups * 8), rows, rowBytes, {
    x: Number(settings.H),
    y: Number(settings.V),
  });
  return { ...turnedByHalf(paper), copies: Number(copies), settings };
};
