import { MOCK_SAVE_FILENAME } from '../model/constants';
import type { PrintJobRecord } from '../model/records';
import { variableNamesFromString } from '../model/references';
import { KIND_PREFIX_SYS, SYS_ROW } from '../model/variableKinds';
import type { Print } from './print';

/**
 * Gives each label of a print a file name of its own, where they are saved: of two for "Ann Lee", only the second would be
 * left. Files of an earlier print are replaced.
 */
export class OwnFileNames {
  /** In small letters, as some systems know no others. */
  private readonly taken = new Set<string>();
  /** The last number behind each name. */
  private readonly numbers = new Map<string, number>();

  constructor(private readonly numberInList: (job: PrintJobRecord) => number = () => 1) {}

  give(job: PrintJobRecord): PrintJobRecord {
    const given: unknown = job.config[MOCK_SAVE_FILENAME];
    if (typeof given !== 'string' || !given) return job;
    const own = this.numberInList(job);
    let name = own > 1 ? `${given} (${own})` : given;
    let number = this.numbers.get(given.toLowerCase()) ?? 1;
    while (filesOf(name, job).some((file) => this.taken.has(file))) name = `${given} (${++number})`;
    for (const file of filesOf(name, job)) this.taken.add(file);
    this.numbers.set(given.toLowerCase(), number);
    return name === given ? job : { ...job, config: { ...job.config, [MOCK_SAVE_FILENAME]: name } };
  }
}

/** Each copy is a file of its own, numbered behind the name: "B-1" may be another row's name. */
const filesOf = (name: string, { totalCopies }: PrintJobRecord): readonly string[] => {
  const copies =
    totalCopies > 1 ? Array.from({ length: totalCopies }, (_, copy) => `${name}-${copy + 1}`) : [];
  return [name, ...copies].map((file) => file.toLowerCase());
};

const ROW = `${KIND_PREFIX_SYS}:${SYS_ROW}`;

/**
 * The how-manieth row of the list has the same name, where that is made of columns: a corrected result replaces its own
 * file, whichever rows are printed with it.
 */
export const numberInList = ({ design, wanted }: Pick<Print, 'design' | 'wanted'>) => {
  const { header, data } = design.dataImport;
  const columns = variableNamesFromString(design.labelConfig.printerConfig[MOCK_SAVE_FILENAME]);
  const isOfColumns = !wanted.values && columns.length > 0 && columns.every((name) => header.includes(name));
  const nameOf = (row: (typeof data)[number]) =>
    columns
      .map((name) => row[name] ?? '')
      .join('\0')
      .toLowerCase();
  let numbers: readonly number[] | undefined;
  return ({ variables }: PrintJobRecord): number => {
    if (!isOfColumns) return 1;
    if (!numbers) {
      const counts = new Map<string, number>();
      numbers = data.map((row) => {
        const count = (counts.get(nameOf(row)) ?? 0) + 1;
        counts.set(nameOf(row), count);
        return count;
      });
    }
    return numbers[Number(variables?.[ROW]) - 1] ?? 1;
  };
};
