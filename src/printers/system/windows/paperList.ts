/*
 * Turns the text of a paper listing into records with a number, a size, a unit and a name. It
 * first cuts out the lines between the two headings, then reads them one by one and drops those
 * that don't have the form of an entry.
 */
import { roundToPrecision } from '../../../lib/numbers';
import type { WindowsPaper } from '../../groups';

/** #3, ID= 9, [2100x 2970] (0.1 mm), [A4] */
const ENTRY =
  /^#\s*\d+,\s*ID=\s*(\d+),\s*\[\s*(\d+)\s*x\s*(\d+)\s*\]\s*\(\s*([\d.]+)\s*([^)]*?)\s*\),\s*\[\s*(.*?)\s*\]$/;

/** The papers of the device in what the print program lists. Those that users defined are left out. */
export const parseListPapersOutput = (output: string): readonly WindowsPaper[] => {
  const lines = output.split('\n').map((line) => line.trim());
  const start = lines.findIndex(
    (line) => line.includes('Device Supported Papers:') && !line.includes('User Defined'),
  );
  // Without the heading there is nothing to read, which gives an empty list and no error.
  if (start < 0) return [];
  const section = lines.slice(start + 1);
  const end = section.findIndex((line) => line.startsWith('[') && line.includes('User Defined'));
  return section.slice(0, end < 0 ? undefined : end).flatMap((line) => {
    const [, id, width, height, factor, unit, name] = ENTRY.exec(line) ?? [];
    if (id === undefined) return [];
    // A count of 2100 with the factor 0.1 gives 210.
    const inUnit = (count: string | undefined) => roundToPrecision(Number(count) * Number(factor), 1);
    return [{ id: Number(id), width: inUnit(width), height: inUnit(height), unit: unit!, name: name! }];
  });
};
