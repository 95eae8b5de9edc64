import type { Values } from '../lib/values';
import { DataSourceRecord } from '../model/records';

/** Kinds of data source, as design files hold them. Those backed by a file begin with "filename". */
export const RESOURCE_FILENAME = 'filename';
export const RESOURCE_FILENAME_INTEGRATION = 'filename_integration';
export const RESOURCE_FILENAME_SHARED = 'filename_shared';
export const RESOURCE_TABLE = 'table';

export const dataSourceRecordForFilename = (path: string, config: Values = {}): DataSourceRecord =>
  DataSourceRecord({ resource: RESOURCE_FILENAME, config: { path, ...config } });
