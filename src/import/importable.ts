import { getPlatform } from '../lib/identity';
import { extensionOf } from '../lib/paths';

/** Endings of the files that can be imported. */
export const DataImportExtensions: readonly string[] = [
  ...['csv', 'xls', 'xlsx', 'xlsm', 'vcf'],
  // Their converter needs the system that they come from.
  ...(getPlatform() === 'Mac' ? ['numbers'] : []),
];

export const isImportable = (path: string): boolean =>
  DataImportExtensions.includes(extensionOf(path).slice(1));

/** Tells which data files there are to somebody who gave another one. */
export const importableText = (name: string): string =>
  `"${name}" can't be used here. The rows of labels come from files that end with ${DataImportExtensions.slice(0, -1).join(', ')} or ${DataImportExtensions.at(-1)}.`;

export const oneListTitle = 'One List at a Time';

/** A design has one data file: the others must not pass for taken. */
export const oneListText = (taken: string, others: readonly string[]): string =>
  `The rows of labels come from one file at a time. "${taken}" was taken, and not ${others.map((name) => `"${name}"`).join(', ')}.`;
