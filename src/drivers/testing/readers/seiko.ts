/*
 * Rebuilds a label from rows that each carry their own length, up to the form feed that ends the
 * job.
 */
import { JobText } from './jobText';
import { blankPaper, type PrintedLabel, printRows } from './printedLabel';

export const readSeiko = (bytes: Uint8Array, dpi: number): PrintedLabel => {
  const job = new JobText(bytes);
  job.expect(/\r\0\x06/y);
  const margin = job.byte();
  const rows: Uint8Array[] = [];
  while (!job.match(/\x0c$/y)) {
    job.expect(/\x04/y);
    rows.push(job.take(job.byte()));
  }
  const rowBytes = rows[0]!.length;
  if (rows.some((row) => row.length !== rowBytes)) job.fail('follows rows of several lengths');
  // The margin is in millimetres: 3 at 300 dpi gives 35.4, so 35 blank dots precede each row.
  const x = Math.round((margin * dpi) / 25.4);
  const paper = printRows(blankPaper(x + rowBytes * 8, rows.length), Buffer.concat(rows), rowBytes, { x });
  return { ...paper, copies: 1, settings: { margin: String(margin) } };
};
