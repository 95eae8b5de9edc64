import { readFileSync, renameSync, writeFileSync } from 'node:fs';

/** Values by name, which can be kept beyond the program's end. Without a path they end with it. */
export class KeptMap<Value> extends Map<string, Value> {
  constructor(private readonly path?: string) {
    super(path ? read<Value>(path) : []);
  }

  /** Writes them all. A failure is no reason to stop what they are about. */
  keep(): void {
    const { path } = this;
    if (!path) return;
    try {
      writeFileSync(`${path}.new`, JSON.stringify(Object.fromEntries(this)));
      renameSync(`${path}.new`, path);
    } catch (error) {
      console.warn(`KeptMap: ${error}`);
    }
  }
}

const read = <Value>(path: string): [string, Value][] => {
  try {
    return Object.entries(JSON.parse(readFileSync(path, 'utf8')));
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') console.warn(`KeptMap: ${error}`);
    return [];
  }
};
