import { getPlatform } from '../lib/identity';
import { extensionOf } from '../lib/paths';

/** Endings of the files that can be imported. */
export const DataImportExtensions: readonly string[] = [
  ...['csv', 'xls', 'xlsx', 'xlsm', 'vcf'],
  // Their converter needs the system that they come from.
  ...(getPlatform() === 'Mac' ? ['numbers'] : []),
];

export const isImportable = (path: string): boolean =>
  DataImportExtensions.includes(extensionOf(path).slice(1).toLowerCase());
