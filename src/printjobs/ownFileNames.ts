import { MOCK_SAVE_FILENAME } from '../model/constants';
import type { PrintJobRecord } from '../model/records';

/**
 * Gives each label of a print a file name of its own, where they are saved: of two for "Ann Lee", only the second would be
 * left. Files of an earlier print are replaced.
 */
export class OwnFileNames {
  /** In small letters, as some systems know no others, with the last number that each was given. */
  private readonly taken = new Map<string, number>();

  give(job: PrintJobRecord): PrintJobRecord {
    const given: unknown = job.config[MOCK_SAVE_FILENAME];
    if (typeof given !== 'string' || !given) return job;
    let name = given;
    let number = this.taken.get(given.toLowerCase()) ?? 1;
    while (this.taken.has(name.toLowerCase())) name = `${given} (${++number})`;
    this.taken.set(name.toLowerCase(), 1).set(given.toLowerCase(), number);
    return name === given ? job : { ...job, config: { ...job.config, [MOCK_SAVE_FILENAME]: name } };
  }
}
