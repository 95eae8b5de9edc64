import type { AppStateRecord, DataSourceRecord } from '../../model/records';
import { rowsCameFrom } from '../../render/images/webAddresses';

/** Keeps in mind from which file the rows are that the window has from now on. */
export const noteRowsFile = (
  source: DataSourceRecord,
  path: string,
  state: AppStateRecord,
  { isAutomatic = false }: { readonly isAutomatic?: boolean } = {},
): void => rowsCameFrom(isSetUp(source, path, state) ? null : path, isAutomatic);

/** Files that an integration or a shared source has downloaded for the user. A design may claim to be one. */
const isSetUp = (
  { id, config }: DataSourceRecord,
  path: string,
  { sharedImports, integrations }: AppStateRecord,
): boolean =>
  sharedImports[id]?.sharedConfig.path === path ||
  integrations[config.integrationClient?.id]?.filePath === path;
