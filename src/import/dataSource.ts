import { baseName } from '../lib/paths';
import { isEqual, type Values } from '../lib/values';
import { type AppIntegrationRecord, DataSourceRecord, type ImportRecord } from '../model/records';

/** Kinds of data source, as design files hold them. Those backed by a file begin with "filename". */
export const RESOURCE_FILENAME = 'filename';
export const RESOURCE_FILENAME_INTEGRATION = 'filename_integration';
export const RESOURCE_FILENAME_SHARED = 'filename_shared';
export const RESOURCE_TABLE = 'table';

export const isFileSource = (source: DataSourceRecord | null): source is DataSourceRecord =>
  source?.resource.startsWith('filename') ?? false;

/** Whether the rows change with their file. */
export const isFollowed = ({ autoImport, dataSource }: ImportRecord): boolean =>
  autoImport && isFileSource(dataSource);

export const dataSourceRecordForFilename = (path: string, config: Values = {}): DataSourceRecord =>
  DataSourceRecord({ resource: RESOURCE_FILENAME, config: { path, ...config } });

/** The file is found through the integration's record. */
export const dataSourceRecordForIntegrationClient = (
  integrationClient: AppIntegrationRecord['client'],
  config: Values = {},
): DataSourceRecord =>
  DataSourceRecord({
    resource: RESOURCE_FILENAME_INTEGRATION,
    config: { integrationClient, path: null, ...config },
  });

export const dataSourceRecordForTable = (config: Values = {}): DataSourceRecord =>
  DataSourceRecord({ resource: RESOURCE_TABLE, config: { ...config } });

/** Whether both lead to one list: the same file, and the same sheet of it. */
export const isSameList = (a: DataSourceRecord | null, b: DataSourceRecord | null): boolean =>
  a === b || (a !== null && b !== null && isSameFile(a, b) && isSameSheet(a.config, b.config));

/** The same, whichever of its sheets. */
export const isSameFile = (a: DataSourceRecord | null, b: DataSourceRecord | null): boolean =>
  a !== null && b !== null && isEqual(fileOfSource(a), fileOfSource(b));

const fileOfSource = ({ id, resource, config }: DataSourceRecord): Values => ({
  resource,
  id: resource === RESOURCE_FILENAME_SHARED ? id : null,
  path: config.path ?? null,
  client: config.integrationClient?.id ?? null,
});

/** A sheet that got another name in its place is still the same: some programs write the date there. */
const isSameSheet = (a: Values, b: Values): boolean => {
  const [before, after] = [a, b].map(({ indexNames, importIndex = 0 }) => indexNames?.[importIndex] ?? null);
  if (before === after) return true;
  const isInPlace = (a.importIndex ?? 0) === (b.importIndex ?? 0);
  return isInPlace && !b.indexNames?.includes(before) && !a.indexNames?.includes(after);
};

/** The source's name for the user. */
export const shortStringForDataSourceRecord = (source: DataSourceRecord | null): string => {
  if (!source) return '';
  const { resource, config, sharedConfig } = source;
  switch (resource) {
    case RESOURCE_FILENAME:
      return config.path ? fileNameOf(config.path) || 'Bad Path' : 'Path null';
    case RESOURCE_FILENAME_INTEGRATION:
      return config.integrationClient?.reference?.spreadsheetName || 'Integration Unavailable';
    case RESOURCE_FILENAME_SHARED:
      return sharedConfig.name || 'Shared Import Unavailable';
    case RESOURCE_TABLE:
      return 'Built-in Table';
    case '':
      console.warn('shortStringForDataSourceRecord: resource is null or empty');
      return '';
    default:
      return `Unknown Resource ${resource}`;
  }
};

/** A path may come from another system. */
const fileNameOf = (path: string): string => baseName(path).split('\\').at(-1)!;
