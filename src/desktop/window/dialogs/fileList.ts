import { extensionOf } from '../../../lib/paths';
import type { FileFilter } from '../../types';

// What a file dialog shows and how it completes a name. Nothing here touches the page.

export interface Entry {
  readonly name: string;
  readonly kind: 'file' | 'folder';
  readonly mtimeMs: number;
}

/** The extensions that the filters let through, with their point, in lower case; none stands for every file. */
export const allowedExtensions = (filters: readonly FileFilter[] = []): readonly string[] => {
  const extensions = filters.flatMap((filter) => filter.extensions);
  return extensions.includes('*') ? [] : extensions.map((extension) => `.${extension.toLowerCase()}`);
};

/** Folders first, each kind by name; hidden files and those of other kinds stay out. */
export const shownEntries = (
  entries: readonly Entry[],
  wanted: 'folders' | readonly string[],
): readonly Entry[] => {
  const isShown = ({ name, kind }: Entry) => {
    if (name.startsWith('.')) return false;
    if (kind === 'folder') return true;
    return wanted !== 'folders' && (wanted.length === 0 || wanted.includes(extensionOf(name)));
  };
  const byName = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' }).compare;
  return entries
    .filter(isShown)
    .sort((a, b) => (a.kind === b.kind ? byName(a.name, b.name) : a.kind === 'folder' ? -1 : 1));
};

/** Adds the first allowed extension unless the path ends in an allowed one. */
export const completeName = (path: string, allowed: readonly string[]): string =>
  allowed.length === 0 || allowed.includes(extensionOf(path)) ? path : path + allowed[0];

/** "Today, 9:14 AM" or "Jan 8, 2027". */
export const dateText = (time: number, now: number, locale?: string): string => {
  const day = new Date(time);
  if (day.toDateString() !== new Date(now).toDateString())
    return day.toLocaleDateString(locale, { dateStyle: 'medium' });
  return `Today, ${day.toLocaleTimeString(locale, { timeStyle: 'short' })}`;
};
