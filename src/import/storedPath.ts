import {
  folderOf,
  isAbsolute,
  isWindowsAbsolutePath,
  joinPath,
  normalizeWindowsSeparators,
} from '../lib/paths';

// A design names its data file as it was chosen, or from its own folder, so that both can move together, also to
// another system.

interface ImportPathResolution {
  readonly resolvedPath?: string;
  readonly isUsable: boolean;
  readonly reason:
    | 'windows-absolute-on-windows'
    | 'windows-absolute-on-non-windows'
    | 'posix-absolute'
    | 'relative-resolved-against-design-dir'
    | 'relative-no-design-path';
}

export const resolveImportPathForCurrentPlatform = (
  path: string,
  designPath: string | null,
  isWindows: boolean,
): ImportPathResolution => {
  if (isWindowsAbsolutePath(path))
    return isWindows
      ? { resolvedPath: path, isUsable: true, reason: 'windows-absolute-on-windows' }
      : { isUsable: false, reason: 'windows-absolute-on-non-windows' };
  const normalized = normalizeWindowsSeparators(path);
  if (isAbsolute(normalized)) return { resolvedPath: normalized, isUsable: true, reason: 'posix-absolute' };
  if (!designPath) return { resolvedPath: normalized, isUsable: true, reason: 'relative-no-design-path' };
  return {
    resolvedPath: joinPath(folderOf(designPath), normalized),
    isUsable: true,
    reason: 'relative-resolved-against-design-dir',
  };
};
