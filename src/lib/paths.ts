// File paths as texts, for code that runs on both sides. Windows and POSIX paths are told apart by their
// beginning, so that a path from another computer still yields its parts.

/** The last part of a path: its file or folder name. */
export const baseName = (path: string): string => {
  const trimmed = withoutEndSeparators(path);
  return trimmed.slice(lastSeparator(trimmed) + 1);
};

/** The folder that holds the file; "." for a bare name. */
export const folderOf = (path: string): string => {
  const trimmed = withoutEndSeparators(path);
  const root = rootOf(trimmed);
  const end = lastSeparator(trimmed);
  if (end < root.length) return root || '.';
  return withoutEndSeparators(trimmed.slice(0, end));
};

/** The extension with its point, in small letters: cameras and scanners write ".JPG". Empty when there is none. */
export const extensionOf = (path: string): string => {
  const name = baseName(path);
  return name.slice(endOfStem(name)).toLowerCase();
};

/** The file's name without its extension. */
export const stemOf = (path: string): string => {
  const name = baseName(path);
  return name.slice(0, endOfStem(name));
};

/** A name that begins with its only point has no extension. */
const endOfStem = (name: string): number => {
  const point = name.lastIndexOf('.');
  return point > 0 ? point : name.length;
};

export const isAbsolute = (path: string): boolean => rootOf(path) !== '';

/** Joins the parts with the first one's separator and resolves "." and "..". */
export const joinPath = (first: string, ...others: readonly string[]): string => {
  const root = rootOf(first);
  const separator = first.includes('\\') && !first.startsWith('/') ? '\\' : '/';
  const pieces: string[] = [];
  const texts = [first.slice(root.length), ...others];
  for (const piece of texts.flatMap((text) => text.split(separatorsOf(first)))) {
    if (piece === '' || piece === '.') continue;
    if (piece !== '..') pieces.push(piece);
    else if (pieces.length > 0 && pieces.at(-1) !== '..') pieces.pop();
    else if (root === '') pieces.push(piece);
  }
  return root + pieces.join(separator) || '.';
};

/** The full path of a file in the folder or below it; null for one that lies elsewhere. */
export const pathWithin = (folder: string, path: string): string | null => {
  const top = joinPath(folder);
  const full = isAbsolute(path) ? joinPath(path) : joinPath(top, path);
  for (let above = folderOf(full); above !== top; above = folderOf(above))
    if (above === folderOf(above)) return null;
  return full;
};

/** The path as the file names it: a relative one begins in the file's folder, and leads nowhere without a file. */
export const pathFromFile = (file: string, path: string): string | null => {
  if (isAbsolute(path)) return path;
  return isAbsolute(file) ? joinPath(folderOf(file), path) : null;
};

/** The way from the folder to the file; null when none leads there, as between two drives. */
export const pathFromFolder = (folder: string, path: string): string | null => {
  const root = rootOf(folder);
  if (root.toLowerCase() !== rootOf(path).toLowerCase()) return null;
  const steps = (full: string) => joinPath(full).slice(root.length).split(separatorsOf(full)).filter(Boolean);
  const from = steps(folder);
  const to = steps(path);
  const parting = from.findIndex((name, index) => name !== to[index]);
  const shared = parting < 0 ? from.length : parting;
  const separator = root.includes('\\') ? '\\' : '/';
  return [...from.slice(shared).map(() => '..'), ...to.slice(shared)].join(separator);
};

/** Whether the path names a drive or a network folder of Windows. */
export const isWindowsAbsolutePath = (path: string): boolean => /^(?:[a-zA-Z]:[\\/]|\\\\[^\\])/.test(path);

export const normalizeWindowsSeparators = (path: string): string => path.replaceAll('\\', '/');

/** "/", "C:\", "\\server\", "//server/" or nothing. */
export const rootOf = (path: string): string =>
  /^(?:[a-zA-Z]:[\\/]|\\\\[^\\/]+[\\/]|\/\/[^/]+\/|\/)/.exec(path)?.[0] ?? '';

// A backslash is an ordinary character in the names of a POSIX path.
const separatorsOf = (path: string): RegExp => (path.startsWith('/') ? /\// : /[\\/]/);

const lastSeparator = (path: string): number =>
  path.startsWith('/') ? path.lastIndexOf('/') : Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\'));

const withoutEndSeparators = (path: string): string => {
  const shortest = rootOf(path).length;
  let end = path.length;
  while (end > shortest && separatorsOf(path).test(path[end - 1])) end--;
  return path.slice(0, end);
};
