/*
 * Turns a shared link into a local file with a JSON record, and can fetch the file again or delete
 * both. In the store's folder a source has "<id>.json" and, beside it, a folder named by the id.
 * Creating and refreshing both end in download, which writes the record only after the file is in
 * place. Nothing is kept in memory between calls: refreshing and deleting read the records from
 * the disk first, and so refuse an unknown id before they touch anything.
 */
import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { replaceFile } from '../../desktop/main/replaceFile';
import { getUserAgent } from '../../lib/identity';
import { stemOf } from '../../lib/paths';
import { SharedOperations } from '../../lib/sharedOperations';
import type { Values } from '../../lib/values';
import { DataSourceRecord } from '../../model/records';
import { RESOURCE_FILENAME_SHARED } from '../dataSource';
import { readSharedLink } from '../sharedLink';
import { downloadSheet, IDLE_MS } from './download';

/**
 * Lower case only, as randomUUID writes them.
 */
const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/;

/** Keeps the files that people share online: each has its record, and a folder with what was downloaded last. */
export class SharedImportManager {
  /**
   * Refreshes run under the id of their source. Creating needs no such care, since its id is new.
   */
  private readonly refreshing = new SharedOperations<DataSourceRecord>();

  constructor(
    private readonly folder: string,
    private readonly idleMs = IDLE_MS,
  ) {}

  async create(link: string): Promise<DataSourceRecord> {
    const shared = readSharedLink(link);
    if (!shared) throw new Error('Invalid or unsupported URL');
    const id = crypto.randomUUID();
    // Exists only in memory until the download has succeeded.
    const record = DataSourceRecord({ id, resource: RESOURCE_FILENAME_SHARED, createdAt: Date.now() });
    try {
      return await this.download(record, { ...shared, originalUrl: link });
    } catch (error) {
      // The download may have made the folder already, and without a record nothing would lead to
      // it.
      await rm(join(this.folder, id), { recursive: true, force: true });
      throw error;
    }
  }

  /** Downloads the file again. When that fails, the last one stays. */
  refresh(id: string): Promise<DataSourceRecord> {
    return this.refreshing.run(id, async () => {
      const record = await this.recordOf(id);
      const { exportUrl, originalUrl, provider, tenantName } = record.sharedConfig;
      if (!exportUrl) throw new Error(`Export URL not found for shared import: ${id}`);
      // Path and name are left out, because the new download gives them afresh.
      return this.download(record, { exportUrl, originalUrl, provider, tenantName });
    });
  }

  async delete(id: string): Promise<void> {
    await this.recordOf(id);
    // The record goes first: if the folder can't be removed then, no record points to a file that
    // is gone.
    await rm(this.recordPath(id), { force: true });
    await rm(join(this.folder, id), { recursive: true, force: true });
  }

  /** By id. */
  async getAll(): Promise<Readonly<Record<string, DataSourceRecord>>> {
    // Without it, reading the folder would fail before the first import.
    await mkdir(this.folder, { recursive: true });
    const names = (await readdir(this.folder)).filter((name) => name.endsWith('.json'));
    const records = (await Promise.all(names.map((name) => this.read(name)))).filter((record) => !!record);
    return Object.fromEntries(records.map((record) => [record.id, record]));
  }

  /** Null for a record that is damaged, or deleted meanwhile: the others stay in use. */
  private async read(name: string): Promise<DataSourceRecord | null> {
    try {
      return DataSourceRecord(JSON.parse(await readFile(join(this.folder, name), 'utf8')));
    } catch (error) {
      console.warn(`shared import ${name}: ${(error as Error).message}`);
      return null;
    }
  }

  /** An id becomes a folder's name, so it must be one of ours. */
  private async recordOf(id: string): Promise<DataSourceRecord> {
    const records = await this.getAll();
    // The keys come from what the files contain, not from their names, so being among them is not
    // enough: the form of the id is tested as well.
    if (!UUID.test(id) || !Object.hasOwn(records, id)) throw new Error(`Shared import not found: ${id}`);
    return records[id]!;
  }

  private async download(record: DataSourceRecord, link: Values): Promise<DataSourceRecord> {
    const folder = join(this.folder, record.id);
    const name = await downloadSheet(folder, link.exportUrl, getUserAgent(), {
      idleMs: this.idleMs,
    });
    // Replaces the earlier settings as a whole, so whatever the link lacks is gone from the
    // record. A file "list.csv" gets the name "list".
    const sharedConfig = { ...link, path: join(folder, name), name: stemOf(name) };
    const updated = { ...record, sharedConfig, updatedAt: Date.now() };
    await replaceFile(this.recordPath(record.id), JSON.stringify(updated, null, 2));
    return updated;
  }

  private recordPath(id: string): string {
    return join(this.folder, `${id}.json`);
  }
}
