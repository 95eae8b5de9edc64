import { folders } from '../../desktop/main/folders';
import { UserIntegrations } from '../../remote/main/integrations/userIntegrations';
import { handle } from '../messages/main/registry';
import type { MainContext } from './mainContext';

/** Starts the user's integrations with outside services and keeps them told of designs and printers. */
export const startIntegrations = ({
  settings,
  startupCallbacks,
  windowManager,
}: MainContext): UserIntegrations => {
  const integrations = new UserIntegrations({
    userData: folders().userData,
    storedIntegrations: () => settings.settingValue('integrations'),
    storeIntegrations: (records) => settings.store({ integrations: records }),
    showIntegrations: (records) => windowManager.sendAll('integrations', records),
  });
  integrations.updatePinnedDocs(settings.settingValue('pinnedDocs'));
  startupCallbacks.pinnedDocsChanged = (paths) => integrations.updatePinnedDocs(paths);
  startupCallbacks.printersChanged = (printers) => integrations.updatePrinterList(printers);
  handle('acceptIntegration', (clientId) => integrations.accept(clientId));
  handle('deleteIntegration', (clientId) => integrations.delete(clientId));
  return integrations;
};
