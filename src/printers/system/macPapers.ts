/*
 * Reads the paper sizes that a macOS user has defined, by having plutil turn the preferences file
 * into JSON. Sizes come in points and leave in millimetres; on other systems the list is empty.
 */
import { execFile } from 'node:child_process';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { roundToPrecision } from '../../lib/numbers';
import { MM_IN_INCHES } from '../../model/constants';

const POINTS_PER_INCH = 72;
const PATIENCE_MS = 5000;

/** A paper size that the user keeps in the system's print preferences. */
export interface MacPaper {
  readonly id: string;
  readonly name: string;
  readonly widthMm: number;
  readonly heightMm: number;
}

/** Read afresh at every call; none when there is no file of them. */
export const readMacOSCustomPapers = async (): Promise<readonly MacPaper[]> => {
  if (process.platform !== 'darwin') return [];
  const file = join(homedir(), 'Library', 'Preferences', 'com.apple.print.custompapers.plist');
  try {
    const options = { timeout: PATIENCE_MS };
    const { stdout } = await promisify(execFile)('plutil', ['-convert', 'json', '-o', '-', file], options);
    return Object.entries(JSON.parse(stdout)).flatMap(([id, entry]) => readPaper(id, entry));
  } catch (error) {
    const { code, message } = error as { code?: unknown; message: string };
    // Exit status 1 is how plutil reports a file it cannot read, which is usual for users without
    // such papers. A timeout, a missing program or broken JSON has another code, or none, and is
    // logged.
    if (code !== 1) console.error(`readMacOSCustomPapers: ${message}`);
    return [];
  }
};

const readPaper = (id: string, entry: unknown): MacPaper[] => {
  if (typeof entry !== 'object' || entry === null) return [];
  const { name, width, height } = entry as Record<string, unknown>;
  // 226.77 points / 72 * 25.4 gives 80 mm after rounding. Anything that is not a number becomes 0
  // and is dropped below.
  const [widthMm, heightMm] = [width, height].map((points) =>
    roundToPrecision(((Number(points) || 0) / POINTS_PER_INCH) * MM_IN_INCHES, 1),
  );
  if (!(widthMm! > 0 && heightMm! > 0)) return [];
  return [{ id, name: typeof name === 'string' ? name : id, widthMm: widthMm!, heightMm: heightMm! }];
};
