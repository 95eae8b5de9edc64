import { extensionOf } from '../lib/paths';

/** Endings of the files that can be imported. */
export const DataImportExtensions: readonly string[] = ['csv', 'xls', 'xlsx', 'xlsm', 'vcf'];

export const isImportable = (path: string): boolean =>
  DataImportExtensions.includes(extensionOf(path).slice(1).toLowerCase());
