/*
 * Rebuilds the label from a ZPL job of two formats, the first with settings only, the second with
 * the picture. Both fill one record, so a later value replaces an earlier one of the same command.
 * The picture comes in place as bytes, or is stored as hex beforehand and recalled by name.
 */
import { JobText } from './jobText';
import { blankPaper, type PrintedLabel, printRows } from './printedLabel';

const SETTINGS = /([~^](?:MM|TA|JS|LT|MN|MT|PO|PM|LH|JM|PR|SD|LR|CI|PQ|PW|LL|XB))([^\n~^]*)\n*/y;

export const readZpl = (bytes: Uint8Array): PrintedLabel => {
  const job = new JobText(bytes);
  const settings: Record<string, string> = {};
  const readSettings = () => {
    for (let found = job.match(SETTINGS); found; found = job.match(SETTINGS)) settings[found[0]!] = found[1]!;
  };
  job.expect(/\n\nCT~~CD,~CC\^~CT~\n\^XA\n/y);
  readSettings();
  job.expect(/\^XZ\n\^XA\n/y);
  readSettings();

  const stored = job.match(/~DGR:(\w+)\.GRF,(\d+),(\d+),([\da-f]+)\n\^FS\n/y);
  const [x, y] = job.expect(/\^FO(\d+),(\d+)/y).map(Number) as [number, number];
  const { rows, rowBytes } = stored ? recalled(job, stored) : sent(job);
  job.expect(/\n\^FS\^XZ\n\n$/y);

  // Without ^LL the paper ends with the last row: y 10 and 400 bytes in rows of 20 give 30.
  const height = Number(settings['^LL'] ?? y + rows.length / rowBytes);
  const paper = printRows(blankPaper(Number(settings['^PW']), height), rows, rowBytes, { x, y });
  return { ...paper, copies: Number(settings['^PQ']!.split(',')[0]), settings };
};

const sent = (job: JobText) => {
  // The backreference demands that both byte counts agree.
  const [size, rowBytes] = job.expect(/\^GFB,(\d+),\1,(\d+),/y).map(Number) as [number, number];
  return { rows: job.take(size), rowBytes };
};

const recalled = (job: JobText, [name, size, rowBytes, hex]: readonly string[]) => {
  job.expect(new RegExp(`\\n\\^XGR:${name}\\.GRF,1,1`, 'y'));
  const rows = Buffer.from(hex!, 'hex');
  if (rows.length !== Number(size)) job.fail(`follows ${rows.length} bytes in place of ${size}`);
  return { rows, rowBytes: Number(rowBytes) };
};
