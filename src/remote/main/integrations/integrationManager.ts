/*
 * Keeps the integrations as records by client id and one push channel for each accepted one that
 * could be joined. A token is asked about and stored as a waiting record; accepting it brings the
 * credentials that open the channel. Status, presence and messages then flow from the channel into
 * the record, and changed records go out through `onChange`. The offer of this computer goes the
 * other way, to the joined channels. `refreshIntegrations` brings channels in line with records,
 * so it must follow each acceptance and deletion.
 */
import { readdir, rm, rmdir } from 'node:fs/promises';
import { join } from 'node:path';
import { baseName, extensionOf } from '../../../lib/paths';
import { isEqual, type Values } from '../../../lib/values';
import { MockPrinterId } from '../../../model/constants';
import { AppIntegrationRecord, type PrinterRecord } from '../../../model/records';
import { downloadPushedFile } from './download';
import { type AskService, readCredentials } from './integrationService';
import type { ChannelCredentials, ChannelMessage, JoinChannel, PushChannel } from './pushChannel';

const TOKEN_LENGTH = 64;
const DOWNLOAD_DELAY_MS = 500;

export type Integrations = Readonly<Record<string, AppIntegrationRecord>>;

export interface IntegrationOptions {
  /** Holds the downloaded files. */
  readonly folder: string;
  readonly askService: AskService;
  readonly joinChannel: JoinChannel;
  readonly onChange: (records: Integrations) => void;
}

interface ActiveIntegration {
  readonly channel: PushChannel;
  readonly credentials: ChannelCredentials;
  download?: NodeJS.Timeout;
}

/** Connects this computer to outside services that choose from its designs and send data files for them. */
export class IntegrationManager {
  private readonly active = new Map<string, ActiveIntegration>();
  /** What the services see of this computer. */
  private offer: Values = {};

  /** `records` are those of earlier runs, by client id. */
  constructor(
    private readonly options: IntegrationOptions,
    public records: Integrations = {},
  ) {
    // Accepted integrations of earlier runs are joined at once; the offer is still empty and
    // follows through `updateOffer`.
    this.refreshIntegrations();
  }

  /** Takes the token of a set-up link. The integration then waits until the user accepts it. */
  async tryToken(token: string): Promise<void> {
    if (token.length !== TOKEN_LENGTH) {
      console.error('IntegrationManager tryToken bad');
      return;
    }
    // The client id is known only from the answer, so a link opened twice is asked about twice,
    // but the first record stays as it is.
    const setup = await this.ask(token);
    if (!setup || this.recordOf(setup.client.id)) return;
    const { integration, client } = setup;
    this.change(client.id, AppIntegrationRecord({ integration, client, setup: token }));
  }

  async acceptIntegration(clientId: string): Promise<void> {
    const record = this.recordOf(clientId);
    if (!record?.setup) return;
    const setup = await this.ask(record.setup as string, true);
    if (!setup?.otp || !setup.token) return;
    const { integration, client, otp, token } = setup;
    // The credentials are tried before anything is stored: if they can't be read, the record keeps
    // its `setup` token and the user can accept again.
    try {
      readCredentials(token, integration.id, client.id);
    } catch (error) {
      console.error('IntegrationManager acceptIntegration error', (error as Error).message);
      return;
    }
    this.change(clientId, { ...record, integration, client, accepted: true, setup: null, otp, token });
    this.refreshIntegrations();
  }

  async deleteIntegration(clientId: string): Promise<void> {
    if (!this.recordOf(clientId)) return;
    // Taken now, because `refreshIntegrations` drops the entry and the download folder is named
    // after its credentials.
    const active = this.active.get(clientId);
    const { [clientId]: _, ...others } = this.records;
    this.records = others;
    this.options.onChange(others);
    this.refreshIntegrations();
    if (active) await this.removeDownloads(active.credentials);
  }

  /** An empty list is not sent. */
  updatePinnedDocs(paths: readonly string[]): void {
    if (paths.length === 0) return;
    // 'Shelf.tqc' loses its last 4 characters and becomes 'Shelf'. Without an extension the length
    // is 0, and `slice(0, 0)` would give an empty name; `|| undefined` keeps the whole.
    this.updateOffer({
      designs: paths.map((path) => baseName(path).slice(0, -extensionOf(path).length || undefined)),
    });
  }

  updatePrinterList(printers: readonly PrinterRecord[]): void {
    const real = printers.filter(({ id }) => id !== MockPrinterId);
    this.updateOffer({ printers: real.map(({ id, name, nickname }) => ({ id, name, nickname })) });
  }

  private updateOffer(change: Values): void {
    const offer = { ...this.offer, ...change };
    if (isEqual(offer, this.offer)) return;
    this.offer = offer;
    for (const { channel } of this.active.values()) channel.setState(offer);
  }

  /** Enters the channels of accepted integrations and leaves those of deleted ones. */
  private refreshIntegrations(): void {
    for (const [clientId, record] of Object.entries(this.records)) {
      if (!record.accepted || !record.token || this.active.has(clientId)) continue;
      try {
        const { id } = record.integration as Values;
        this.join(clientId, readCredentials(record.token, id, clientId));
      } catch (error) {
        console.error(`IntegrationManager ${clientId}: ${(error as Error).message}`);
      }
    }
    for (const [clientId, { channel, download }] of this.active) {
      if (this.recordOf(clientId)) continue;
      // A waiting download would otherwise still start for the deleted integration.
      clearTimeout(download);
      channel.leave();
      this.active.delete(clientId);
    }
  }

  private join(clientId: string, credentials: ChannelCredentials): void {
    // For 'machine_7' the peers are 'browser_7', whose presence decides `ready`, and
    // 'integration_7', the only publisher whose messages are taken.
    const peer = (role: string) => credentials.userId.replace('machine_', `${role}_`);
    const channel = this.options.joinChannel(credentials, {
      onStatus: (status) => this.setStatus(clientId, status),
      onPresence: (userIds) => this.setStatus(clientId, { ready: userIds.has(peer('browser')) }),
      onMessage: (message) => this.takeMessage(clientId, message, peer('integration')),
    });
    this.active.set(clientId, { channel, credentials });
    channel.setState(this.offer);
  }

  private takeMessage(
    clientId: string,
    { publisher, sentAt, content }: ChannelMessage,
    expected: string,
  ): void {
    const { type, url, reference } = (content ?? {}) as Values;
    if (type !== 'DOWNLOAD' || typeof url !== 'string' || publisher !== expected) {
      console.warn(`IntegrationManager ignores ${type} of ${publisher}, expected DOWNLOAD of ${expected}`);
      return;
    }
    const active = this.active.get(clientId);
    if (!active) return;
    // A spreadsheet that is being edited announces itself again and again.
    clearTimeout(active.download);
    // Each announcement starts the 500 ms anew, so of two that come 100 ms apart only the second
    // is fetched. A download that already runs goes on.
    active.download = setTimeout(async () => {
      try {
        const filePath = await downloadPushedFile(url, this.downloadFolder(active.credentials));
        // Read after the download, since the record may have changed or gone meanwhile; for a
        // missing one `setStatus` only logs.
        const { client } = this.recordOf(clientId) ?? {};
        this.setStatus(clientId, {
          downloadedOn: sentAt,
          filePath,
          client: { ...(client as Values), reference },
        });
      } catch (error) {
        console.error(`IntegrationManager download of ${clientId}: ${(error as Error).message}`);
      }
    }, DOWNLOAD_DELAY_MS);
  }

  private setStatus(clientId: string, status: Partial<AppIntegrationRecord>): void {
    const record = this.recordOf(clientId);
    if (!record) {
      console.info(`setStatus ${clientId} does not exist as integration`);
      return;
    }
    // Once the browser is present, `otp` is dropped and does not return when the browser leaves. A
    // false or missing `ready` spreads nothing.
    const changed = { ...record, ...status, ...(status.ready && { otp: null }) };
    if (!isEqual(changed, record)) this.change(clientId, changed);
  }

  private change(clientId: string, record: AppIntegrationRecord): void {
    this.records = { ...this.records, [clientId]: record };
    this.options.onChange(this.records);
  }

  private recordOf(clientId: string): AppIntegrationRecord | undefined {
    // The ids come from outside: a plain lookup of 'constructor' would find what objects inherit.
    return Object.hasOwn(this.records, clientId) ? this.records[clientId] : undefined;
  }

  private async ask(token: string, accept = false) {
    try {
      return await this.options.askService(token, accept);
    } catch (error) {
      console.error('IntegrationManager error', (error as Error).message);
      return null;
    }
  }

  private downloadFolder({ channel, userId }: ChannelCredentials): string {
    // The path relies on `readCredentials` refusing parts such as '../..'.
    return join(this.options.folder, channel, userId);
  }

  /**
   * Deletes only files with these three extensions. `rmdir` takes nothing but an empty folder, so
   * one that holds anything else stays, and a folder that was never made is no error.
   */
  private async removeDownloads(credentials: ChannelCredentials): Promise<void> {
    const folder = this.downloadFolder(credentials);
    const names = await readdir(folder).catch(() => []);
    for (const name of names.filter((file) => /\.(xls|csv|vcf)$/.test(file)))
      await rm(join(folder, name), { force: true }).catch(() => {});
    await rmdir(folder).catch(() => {});
  }
}
