import { execFile } from 'node:child_process';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { withTemporaryFile } from '../../desktop/main/temporaryFiles';

/**
 * Has the converter, an application in the folder of programs, write a Numbers file as CSV text. One that is missing
 * or fails leaves the text empty.
 */
export const numbersToCSV = async (path: string, programs: string): Promise<string> => {
  const name = `numbers-to-csv-${process.arch === 'arm64' ? 'arm64' : 'intel'}`;
  const converter = join(programs, `${name}.app`, 'Contents/MacOS', name);
  return withTemporaryFile('csv', async (csv) => {
    await writeFile(csv, '');
    await run(converter, ['--file', path, '--csv', csv]);
    return readFile(csv, 'utf8').catch(() => Promise.reject(new Error('numbersToCSV no csv')));
  });
};

const run = (program: string, args: readonly string[]): Promise<void> =>
  new Promise((ended) => {
    execFile(program, args, (error) => {
      if (error) console.error('numbersToCSV:', error);
      ended();
    });
  });
