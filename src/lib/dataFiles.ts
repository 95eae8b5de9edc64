import { extensionOf } from './paths';

// Where a design may have texts written. Its author decides both place and content, and may be a stranger.

/** Files with these endings are only read: nothing runs them or takes orders from them. */
const endings = new Set('csv tsv txt log dat json xml xls xlsx xlsm ods'.split(' '));

export const isDataFile = (name: string): boolean =>
  endings.has(extensionOf(name).slice(1)) && !/[\\/:]/.test(name);

/** Programs and the system keep their settings where the user doesn't see them. Cloud folders lie there, too. */
export const hasHiddenPart = (path: string): boolean =>
  /(?:^|[\\/])(?:\.|(?:AppData|ProgramData)[\\/])/i.test(path) ||
  /^\/Users\/[^/]+\/Library\/(?!CloudStorage\/|Mobile Documents\/)/.test(path);
