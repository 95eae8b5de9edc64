import { readdir, rm, rmdir } from 'node:fs/promises';
import { join } from 'node:path';
import { isEqual, mergeDeeply, type Values } from '../../../lib/values';
import { MockPrinterId } from '../../../model/constants';
import { designNameOf } from '../../../model/designName';
import { AppIntegrationRecord, type PrinterRecord } from '../../../model/records';
import { channelOf, isId, readCredentials } from './channel';
import { IntegrationChannel } from './IntegrationChannel';
import { askService } from './integrationService';

const TOKEN_LENGTH = 64;

export type IntegrationRecords = Readonly<Record<string, AppIntegrationRecord>>;

interface IntegrationHost {
  /** Where downloaded files go, in folders of their channels. */
  readonly folder: string;
  /** The addresses that the user has set. */
  addresses(): { readonly integrationService: string; readonly pushService: string };
  onChange(records: IntegrationRecords): void;
  /** Whether a design prints each file that comes into the folder. */
  printsFrom(folder: string): boolean;
  /** Shows what of another system's rows the user would miss. */
  tell(integration: string, text: string): void;
}

/** What the other side learns of this computer. */
interface IntegrationChannelState {
  readonly printers: readonly Pick<PrinterRecord, 'id' | 'name' | 'nickname'>[];
  readonly designs: readonly string[];
}

/** Other systems that send rows to this computer, from the link that sets one up to its removal. */
export class IntegrationManager {
  private readonly records = new Map<string, AppIntegrationRecord>();
  private readonly active = new Map<string, IntegrationChannel>();
  private state: IntegrationChannelState = { printers: [], designs: [] };
  private setReady = () => {};
  /** A link may come before the stored records are known. */
  private readonly ready = new Promise<void>((done) => {
    this.setReady = done;
  });

  constructor(private readonly host: IntegrationHost) {}

  hydrateRecords(stored: IntegrationRecords): void {
    // What was connected when the program ended isn't now.
    const lost = { connected: false, subscribed: false, ready: false };
    for (const [id, record] of Object.entries(stored))
      this.records.set(id, AppIntegrationRecord({ ...record, ...lost }));
    if (this.records.size > 0) this.handleChange();
    this.refreshIntegrations();
    this.setReady();
  }

  /** Sets an integration up with the token of a link. Answers whether there is a new one, which the user may accept. */
  async tryToken(token: string): Promise<boolean> {
    if (token.length !== TOKEN_LENGTH) {
      console.warn('IntegrationManager tryToken bad');
      return false;
    }
    await this.ready;
    const { integration, client } = await this.ask(token);
    if (!isId(integration?.id) || !isId(client?.id) || this.records.has(client.id)) return false;
    this.records.set(client.id, AppIntegrationRecord({ setup: token, integration, client }));
    this.handleChange();
    return true;
  }

  async acceptIntegration(clientId: string): Promise<void> {
    const setup = this.records.get(clientId)?.setup;
    if (!setup) return;
    const { otp, token } = await this.ask(setup, true);
    const record = this.records.get(clientId);
    if (!record) return;
    const accepted = { ...record, accepted: true, setup: null, otp, token };
    if (!readCredentials(accepted)) throw new Error('The answer of the integration service can not be read.');
    this.records.set(clientId, accepted);
    this.handleChange();
    this.refreshIntegrations();
  }

  async deleteIntegration(clientId: string): Promise<void> {
    const record = this.records.get(clientId);
    if (!record) return;
    const credentials = readCredentials(record);
    const channel = this.active.get(clientId);
    this.records.delete(clientId);
    this.active.delete(clientId);
    this.handleChange();
    await channel?.stop();
    if (credentials) await removeDownloads(this.folderOf(credentials));
  }

  /** Nothing is told when the last design was unpinned. */
  updatePinnedDocs(paths: readonly string[]): void {
    if (paths.length > 0) this.changeState({ designs: paths.map(designNameOf) });
  }

  updatePrinterList(printers: readonly PrinterRecord[]): void {
    const own = printers.filter(({ id }) => id !== MockPrinterId);
    this.changeState({ printers: own.map(({ id, name, nickname }) => ({ id, name, nickname })) });
  }

  private changeState(change: Partial<IntegrationChannelState>): void {
    const state = { ...this.state, ...change };
    if (isEqual(state, this.state)) return;
    this.state = state;
    for (const channel of this.active.values()) channel.setState(state);
  }

  private ask(token: string, accept = false): Promise<Values> {
    return askService(this.host.addresses().integrationService, token, accept);
  }

  private folderOf({ channel, userId }: { readonly channel: string; readonly userId: string }): string {
    return join(this.host.folder, channel, userId);
  }

  /** Opens the channels of accepted integrations. */
  private refreshIntegrations(): void {
    for (const [id, record] of this.records) {
      if (!record.accepted || this.active.has(id)) continue;
      const credentials = readCredentials(record);
      if (!credentials) {
        console.error(`IntegrationManager: no credentials for ${channelOf(record)}`);
        continue;
      }
      const channel = new IntegrationChannel(credentials, this.folderOf(credentials), {
        takesOrders: () => this.host.printsFrom(this.folderOf(credentials)),
        tell: (text) => this.host.tell(this.records.get(id)?.integration?.name ?? id, text),
        setStatus: (change) => this.setStatus(id, change),
      });
      this.active.set(id, channel);
      channel.setState(this.state);
      channel
        .start(this.host.addresses().pushService)
        .catch((error: Error) => console.error(`push service: ${error.message}`));
    }
  }

  private setStatus(id: string, change: Partial<AppIntegrationRecord>): void {
    const record = this.records.get(id);
    if (!record) {
      console.warn(`setStatus ${id} does not exist as integration`);
      return;
    }
    const changed = mergeDeeply({ ...record }, { ...change, ...(change.ready ? { otp: null } : {}) });
    if (isEqual(changed, record)) return;
    this.records.set(id, AppIntegrationRecord(changed));
    this.handleChange();
  }

  private handleChange(): void {
    this.host.onChange(Object.fromEntries(this.records));
  }
}

/** Files that somebody else put there stay, and the folder with them. */
const removeDownloads = async (folder: string): Promise<void> => {
  const names = await readdir(folder).catch(() => []);
  const downloaded = names.filter((name) => /\.(xls|csv|vcf)$/.test(name) || name.startsWith('.tavrel-'));
  await Promise.allSettled(downloaded.map((name) => rm(join(folder, name))));
  await rmdir(folder).catch(() => {});
};
