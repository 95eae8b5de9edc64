import { designNameOf, isTemplate } from '../../model/designName';
import type { DocumentsMeta } from '../../model/records';

// The rules of the pinned and the recent designs: each takes the lists and gives the new ones.

export interface DocumentLists {
  /** In the user's order; no two with the same file name. */
  readonly pinnedDocs: readonly string[];
  readonly pinnedDocsMeta: DocumentsMeta;
  /** Newest first. A pinned design is never among them. */
  readonly recentDocs: readonly string[];
  readonly recentDocsMeta: DocumentsMeta;
}

const mostRecentDocs = 10;

/** The design was opened or saved, perhaps with a new small picture. */
export const addRecent = (lists: DocumentLists, path: string, pngUrl?: string): DocumentLists => {
  if (isTemplate(path)) return lists;
  const isPinned = lists.pinnedDocs.includes(path);
  // To store and show the same lists again takes its time: each design brings its picture.
  if (!pngUrl && (isPinned || lists.recentDocs[0] === path)) return lists;
  const picture = pngUrl ? { pngUrl } : {};
  if (isPinned) return { ...lists, pinnedDocsMeta: { ...lists.pinnedDocsMeta, [path]: picture } };
  const recentDocs = [path, ...without(lists.recentDocs, path)].slice(0, mostRecentDocs);
  const meta = { ...lists.recentDocsMeta, [path]: { ...lists.recentDocsMeta[path], ...picture } };
  return { ...lists, recentDocs, recentDocsMeta: metaOf(recentDocs, meta) };
};

export const removeRecent = (lists: DocumentLists, path: string): DocumentLists => {
  const recentDocs = without(lists.recentDocs, path);
  return { ...lists, recentDocs, recentDocsMeta: metaOf(recentDocs, lists.recentDocsMeta) };
};

/** Null when another pinned design has the same file name: remote requests name designs by it. */
export const pin = (lists: DocumentLists, path: string, place = 0): DocumentLists | null => {
  if (lists.pinnedDocs.some((other) => designNameOf(other) === designNameOf(path))) return null;
  const pinnedDocs = lists.pinnedDocs.toSpliced(place, 0, path);
  const pinnedDocsMeta = { ...lists.pinnedDocsMeta, [path]: lists.recentDocsMeta[path] ?? {} };
  return removeRecent({ ...lists, pinnedDocs, pinnedDocsMeta }, path);
};

/** The design goes back to the recent ones, with its picture. */
export const unpin = (lists: DocumentLists, path: string): DocumentLists =>
  addRecent(removePinned(lists, path), path, lists.pinnedDocsMeta[path]?.pngUrl);

/** Null when there is no such place. */
export const movePinned = (lists: DocumentLists, from: number, to: number): DocumentLists | null => {
  const path = lists.pinnedDocs[from];
  if (path === undefined || lists.pinnedDocs[to] === undefined) return null;
  return { ...lists, pinnedDocs: lists.pinnedDocs.toSpliced(from, 1).toSpliced(to, 0, path) };
};

/** The user found another file for a design that is gone. It takes that design's place; null as for `pin`. */
export const replaceMissing = (
  lists: DocumentLists,
  missing: string,
  found: string,
): DocumentLists | null => {
  const place = lists.pinnedDocs.indexOf(missing);
  const cleaned = removeRecent(removePinned(lists, missing), missing);
  if (cleaned.pinnedDocs.includes(found)) return cleaned;
  return pin(cleaned, found, Math.max(place, 0));
};

const removePinned = (lists: DocumentLists, path: string): DocumentLists => {
  const pinnedDocs = without(lists.pinnedDocs, path);
  return { ...lists, pinnedDocs, pinnedDocsMeta: metaOf(pinnedDocs, lists.pinnedDocsMeta) };
};

const without = (paths: readonly string[], path: string): readonly string[] =>
  paths.filter((other) => other !== path);

const metaOf = (paths: readonly string[], meta: DocumentsMeta): DocumentsMeta =>
  Object.fromEntries(paths.filter((path) => meta[path]).map((path) => [path, meta[path]]));
