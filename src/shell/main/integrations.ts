import { existsSync, realpathSync } from 'node:fs';
import { join } from 'node:path';
import { folders } from '../../desktop/main/folders';
import { ProtectedTexts } from '../../desktop/main/protectedTexts';
import { SerialQueue } from '../../lib/serialQueue';
import { handle } from '../../messages/main/registry';
import type { AppIntegrationRecord } from '../../model/records';
import {
  IntegrationManager,
  type IntegrationRecords,
} from '../../remote/main/integrations/IntegrationManager';
import type { AppWindow } from './appWindow';
import { type MainContext, showErrorBox } from './mainContext';

export interface Integrations {
  readonly manager: IntegrationManager;
  /** Carries out a set-up link: the user then sees what wants to be connected. */
  setUp(token: string): Promise<void>;
  tell(window: AppWindow): void;
}

/** Starts what connects other systems that send rows. It keeps its records in the settings. */
export const startIntegrations = (context: MainContext): Integrations => {
  const { settings, startupCallbacks, windowManager } = context;
  const { userData } = folders();
  const texts = new ProtectedTexts(join(userData, 'protected.key'));
  const storing = new SerialQueue();
  // Windows need no secrets, so they don't wait until the system has revealed them.
  let known = settings.settingValue('integrations');
  const manager = new IntegrationManager({
    folder: join(userData, 'integrations'),
    addresses: () => ({
      integrationService: settings.settingValue('integrationService'),
      pushService: settings.settingValue('pushService'),
    }),
    printsFrom: (folder) =>
      existsSync(folder) && realpathSync(folder) in settings.settingValue('outputFolders'),
    tell: (name, text) => void showErrorBox(context, name, text),
    onChange: (records) => {
      known = records;
      windowManager.sendAll('integrations', withoutSecrets(records));
      void storing.add(async () =>
        settings.store({ integrations: await changeSecrets(records, (text) => texts.protect(text)) }),
      );
    },
  });
  changeSecrets(settings.settingValue('integrations'), (text) => texts.reveal(text)).then((records) =>
    manager.hydrateRecords(records),
  );
  manager.updatePinnedDocs(settings.settingValue('pinnedDocs'));
  startupCallbacks.pinnedChanged = (paths) => manager.updatePinnedDocs(paths);

  handle('acceptIntegration', (id) => manager.acceptIntegration(id));
  handle('deleteIntegration', (id) => manager.deleteIntegration(id));
  return {
    manager,
    setUp: async (token) => {
      try {
        if (await manager.tryToken(token)) windowManager.showHomeWindow((home) => home.send('showSettings'));
      } catch (error) {
        console.error(`IntegrationManager error: ${(error as Error).message}`);
      }
    },
    tell: (window) => window.send('integrations', withoutSecrets(known)),
  };
};

const secretFields = ['setup', 'otp', 'token'] as const;

const withoutSecrets = (records: IntegrationRecords): IntegrationRecords =>
  Object.fromEntries(
    Object.entries(records).map(([id, record]) => [id, { ...record, setup: null, otp: null, token: null }]),
  );

const changeSecrets = async (
  records: IntegrationRecords,
  change: (text: string) => Promise<string>,
): Promise<IntegrationRecords> => {
  const changed: Record<string, AppIntegrationRecord> = {};
  for (const [id, record] of Object.entries(records)) {
    const secrets: Partial<Record<(typeof secretFields)[number], string>> = {};
    for (const field of secretFields) if (record[field]) secrets[field] = await change(record[field]);
    changed[id] = { ...record, ...secrets };
  }
  return changed;
};
