import type { Values } from '../lib/values';
import { characterSets } from './characterSets';

/** How a data file is read. Designs keep it with their source, under these names. */
export interface ReadingOptions {
  /** Every record is data, and the columns get generic names. */
  readonly ignoreHeader?: boolean;
  /** Index of the record with the titles; it is looked for when this is absent. */
  readonly headerRow?: number;
  /** Between the fields of a text; when this is absent, its first line tells. */
  readonly delimeter?: string;
  /** Whether nobody has chosen the delimeter: the next file may have another one. */
  readonly isDelimeterFound?: boolean;
  /** Of a text that isn't Unicode, when somebody has chosen it. */
  readonly characterSet?: string;
  /** What the words of such a text have last told. A list that gets shorter may not tell it any more. */
  readonly foundCharacterSet?: string;
  /** Which sheet of a workbook. */
  readonly importIndex?: number;
  /** The names of the workbook's sheets when that one was chosen. */
  readonly indexNames?: readonly string[];
  /**
   * Titles are known in all letters. Designs that were made when only Latin ones were known have the title line as their
   * first row, and their row numbers mean that.
   */
  readonly titlesInAllLetters?: boolean;
  /** What stands between titles and rows: "kg" and "€". It is looked for when this is absent. */
  readonly unitsLine?: readonly string[];
  /** The titles of columns whose names are letters. */
  readonly columnTitles?: Readonly<Record<string, string>>;
  /** The titles of columns whose names lack some of their letters: "Preço" is PREO. */
  readonly wholeTitles?: Readonly<Record<string, string>>;
}

const isIndex = (value: unknown): boolean => Number.isInteger(value) && Number(value) >= 0;

const isTexts = (value: unknown): boolean =>
  Array.isArray(value) && value.every((text) => typeof text === 'string');

const isNamedTexts = (value: unknown): boolean =>
  typeof value === 'object' &&
  value !== null &&
  Object.values(value).every((text) => typeof text === 'string');

const checks: { readonly [K in keyof Required<ReadingOptions>]: (value: unknown) => boolean } = {
  ignoreHeader: (value) => typeof value === 'boolean',
  headerRow: isIndex,
  delimeter: (value) => typeof value === 'string' && value.length === 1,
  isDelimeterFound: (value) => typeof value === 'boolean',
  foundCharacterSet: (value) => typeof value === 'string',
  characterSet: (value) => typeof value === 'string' && Object.hasOwn(characterSets, value),
  importIndex: isIndex,
  indexNames: (value) => isTexts(value),
  unitsLine: (value) => isTexts(value),
  titlesInAllLetters: (value) => typeof value === 'boolean',
  columnTitles: isNamedTexts,
  wholeTitles: isNamedTexts,
};

/** The options among a source's settings, which may come from a stranger's design. */
export const readingOptions = (settings: Values): ReadingOptions =>
  Object.fromEntries(
    Object.entries(checks).flatMap(([name, isUsable]) =>
      isUsable(settings[name]) ? [[name, settings[name]]] : [],
    ),
  );
