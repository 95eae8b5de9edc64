/*
 * Keeps the counters last printed for each design's path in one JSON file in the user's data
 * folder. The file is read at the first message; from then on the copy in memory answers, and is
 * written out whole after a change.
 */
import { join } from 'node:path';
import { folders } from '../../desktop/main/folders';
import { handle } from '../../messages/main/registry';
import type { PrintedCounters } from '../../messages/toMain';
import { readSettingsFile, writeSettingsFile } from './settingsFile';

/** Remembers for each design's file how far labels have counted on from what it holds. */
export const registerPrintedCounters = (): void => {
  const path = join(folders().userData, 'Printed Counters');
  let all: Readonly<Record<string, PrintedCounters>> | undefined;
  const read = () => (all ??= readSettingsFile(path).stored);

  handle('printedCounters', (filePath) => read()[filePath] ?? {});
  handle('countersPrinted', ({ filePath, counters }) => {
    const { [filePath]: known, ...others } = read();
    const isEmpty = Object.keys(counters).length === 0;
    // Empty counters remove a design's entry; where there was none, the file stays untouched.
    if (isEmpty && !known) return;
    all = isEmpty ? others : { ...others, [filePath]: counters };
    writeSettingsFile(path, JSON.stringify(all));
  });
};
