/*
 * Puts off loading the integrations until there is a stored one or the user sets up, accepts or
 * deletes one. `use` starts the manager once and lets each action wait for that start. Pinned
 * designs and printers are remembered here in any case, so a manager that starts later still gets
 * them. Stored records are decrypted on the way in; changed ones go encrypted to the settings and
 * without secrets to the windows.
 */
import { join } from 'node:path';
import type { PrinterRecord } from '../../../model/records';
import type { IntegrationManager, Integrations } from './integrationManager';

const SERVICE_ADDRESS = 'https://integrations.tavrel.example';
const PUSH_ADDRESS = 'mqtts://push.tavrel.example';

export interface IntegrationHost {
  readonly userData: string;
  /** As they lie in the settings file. */
  storedIntegrations(): Integrations;
  storeIntegrations(records: Integrations): void;
  /** Shows the integrations, free of secrets, in every window. */
  showIntegrations(records: Integrations): void;
}

/** The user's integrations. Without any, nothing of this is loaded. */
export class UserIntegrations {
  private manager: Promise<IntegrationManager> | undefined;
  private pinnedDocs: readonly string[] = [];
  private printers: readonly PrinterRecord[] = [];

  constructor(private readonly host: IntegrationHost) {
    if (Object.keys(host.storedIntegrations()).length > 0) this.use();
  }

  /** The token of a set-up link. */
  tryToken(token: string): void {
    this.use((manager) => manager.tryToken(token));
  }

  accept(clientId: string): void {
    this.use((manager) => manager.acceptIntegration(clientId));
  }

  delete(clientId: string): void {
    this.use((manager) => manager.deleteIntegration(clientId));
  }

  updatePinnedDocs(paths: readonly string[]): void {
    this.pinnedDocs = paths;
    // The lists alone never start the manager; `start` hands over the remembered ones.
    if (this.manager) this.use((manager) => manager.updatePinnedDocs(paths));
  }

  updatePrinterList(printers: readonly PrinterRecord[]): void {
    this.printers = printers;
    if (this.manager) this.use((manager) => manager.updatePrinterList(printers));
  }

  private use(action?: (manager: IntegrationManager) => unknown): void {
    // The promise itself is kept, so calls during the start share one manager, and their actions
    // begin in the order of the calls.
    this.manager ??= this.start();
    this.manager
      .then(action)
      .catch((error: Error) => console.error(`IntegrationManager error ${error.message}`));
  }

  private async start(): Promise<IntegrationManager> {
    const [{ IntegrationManager }, { askIntegrationService }, { joinMqttChannel }, { userKey }, storage] =
      await Promise.all([
        import('./integrationManager'),
        import('./integrationService'),
        import('./mqttPushChannel'),
        import('./userKey'),
        import('./storedIntegrations'),
      ]);
    const { host } = this;
    const stored = host.storedIntegrations();
    // The second argument is true only when no stored secret is encrypted yet, that is, when no
    // earlier key is needed to read them.
    const key = await userKey(join(host.userData, 'secrets.key'), !storage.hasEncryptedSecrets(stored));
    const manager = new IntegrationManager(
      {
        folder: join(host.userData, 'integrations'),
        askService: askIntegrationService(SERVICE_ADDRESS),
        joinChannel: joinMqttChannel(PUSH_ADDRESS),
        onChange: (records) => {
          host.storeIntegrations(storage.protectIntegrations(records, key));
          host.showIntegrations(storage.withoutSecrets(records));
        },
      },
      storage.revealIntegrations(stored, key),
    );
    // These run straight after the constructor, so channels joined there have the offer before
    // their connection opens.
    manager.updatePinnedDocs(this.pinnedDocs);
    manager.updatePrinterList(this.printers);
    return manager;
  }
}
