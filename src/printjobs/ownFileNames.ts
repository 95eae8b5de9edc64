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
    while (filesOf(name, job).some((file) => this.taken.has(file))) name = `${given} (${++number})`;
    for (const file of filesOf(name, job)) this.taken.set(file, 1);
    this.taken.set(given.toLowerCase(), number);
    return name === given ? job : { ...job, config: { ...job.config, [MOCK_SAVE_FILENAME]: name } };
  }
}

/** Each copy is a file of its own, numbered behind the name: "B-1" may be another row's name. */
const filesOf = (name: string, { totalCopies }: PrintJobRecord): readonly string[] => {
  const copies =
    totalCopies > 1 ? Array.from({ length: totalCopies }, (_, copy) => `${name}-${copy + 1}`) : [];
  return [name, ...copies].map((file) => file.toLowerCase());
};
