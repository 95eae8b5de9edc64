import { extensionOf } from './paths';

// Where a design may have texts written. Its author decides both place and content, and may be a stranger.

/** Files with these endings are only read: nothing runs them or takes orders from them. */
const endings = new Set('csv tsv txt log dat json xml xls xlsx xlsm ods'.split(' '));

export const isDataFile = (name: string): boolean =>
  endings.has(extensionOf(name).slice(1)) && !/[\\/:]/.test(name);

/** Files whose name begins with a dot belong to programs, also in folders that logs are written to. */
export const isLogFile = (name: string): boolean => isDataFile(name) && !name.startsWith('.');

/**
 * Whether the way from a folder to a file in it leads where programs and the system keep their settings, and users don't
 * look. Cloud folders lie there, too.
 */
export const hasHiddenWay = (folder: string, file: string): boolean =>
  /(?:^|[\\/])(?:\.|(?:AppData|ProgramData)[\\/])/i.test(file.slice(folder.length)) ||
  (isInLibrary(file) && !isInLibrary(`${folder}/`));

const isInLibrary = (path: string): boolean =>
  /^\/Users\/[^/]+\/Library\/(?!CloudStorage\/|Mobile Documents\/)/.test(path);
