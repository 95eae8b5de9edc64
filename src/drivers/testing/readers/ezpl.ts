/*
 * Reads a GoDEX job back into a label: settings up to ~G, then one G command for each row, then
 * the end command. The copies come from ^C among the settings.
 */
import { JobText } from './jobText';
import { blankPaper, type PrintedLabel, printRows } from './printedLabel';

const SETTINGS = /(\^XSET,SENSING,|\^Q|~Q|\^L|\^H|\^W|\^S|\^A|\^C|\^R|\^O|\^D|\^E)([^\r\n]*)\r\n/y;

/** GoDEX's language. */
export const readEzpl = (bytes: Uint8Array): PrintedLabel => {
  const job = new JobText(bytes);
  const settings: Record<string, string> = {};
  while (!job.match(/~G\r\n/y)) {
    // Empty lines between settings are passed over, but an unknown command fails in the next step.
    if (job.match(/\r\n/y)) continue;
    const [name, value] = job.expect(SETTINGS) as [string, string];
    settings[name] = value;
  }
  const rows: Uint8Array[] = [];
  while (job.match(/G/y)) {
    // The count comes first, so line ends or a G within the dots are not taken for commands.
    rows.push(job.take(job.byte()));
    job.expect(/\r\n/y);
  }
  const [end] = job.expect(/\r\n(&?E)\r\n$/y);
  const rowBytes = rows[0]!.length;
  if (rows.some((row) => row.length !== rowBytes)) job.fail('follows rows of several lengths');
  const paper = printRows(blankPaper(rowBytes * 8, rows.length), Buffer.concat(rows), rowBytes);
  return { ...paper, copies: Number(settings['^C']), settings: { ...settings, end: end! } };
};
