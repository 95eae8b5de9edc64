// Pins a design and switches the servers for other programs, on computers without a display:
//   node scripts/settings.mjs pin FILE
//   node scripts/settings.mjs allow FILE    (its print log, its pictures and its rows may go where the design says, and its batch folder prints)
//   node scripts/settings.mjs http on
//   node scripts/settings.mjs mqtt off
//   node scripts/settings.mjs integrations https://SERVICE mqtts://PUSH-SERVICE
import { existsSync, readFileSync, realpathSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { ensurePackages } from './ensure.mjs';

ensurePackages();
const { register } = await import('tsx/esm/api');
register();
const { folders } = await import('../src/desktop/main/folders.ts');
const { isRunning } = await import('../src/desktop/main/singleInstance.ts');
const { readDesign } = await import('./designCommand.ts');
const { pin } = await import('../src/shell/main/documentLists.ts');
const { documentLists } = await import('../src/shell/main/documents.ts');
const { SettingsStore } = await import('../src/shell/main/settings.ts');
const { allowDesignOutput } = await import('../src/shell/main/outputFolders.ts');
const { designOutput } = await import('../src/printjobs/designOutput.ts');
const { resolveImportPathForCurrentPlatform } = await import('../src/import/storedPath.ts');

// What the program notes for its own log is not asked for here.
console.info = () => {};

const run = async ([action, value, second]) => {
  const { userData } = folders();
  if (isRunning(userData)) throw new Error('Tavrel is running and keeps its own settings: end it first.');
  const settings = new SettingsStore(
    join(userData, 'Settings'),
    Intl.DateTimeFormat().resolvedOptions().locale,
  );
  if (settings.fault) throw new Error(settings.fault);
  settings.onSaveError = (error) => {
    throw error;
  };
  if (action === 'pin' && value) {
    const path = resolve(value);
    if (!existsSync(path)) throw new Error(`There is no design at ${path}`);
    const lists = documentLists(settings);
    const pinned = lists.pinnedDocs.includes(path) ? lists : pin(lists, path);
    if (!pinned) throw new Error('Another design of this name is pinned.');
    settings.store(pinned);
    console.log(`Pinned ${path}`);
  } else if (action === 'allow' && value) {
    const path = realpathSync(value);
    const { design } = readDesign(readFileSync(path, 'utf8'));
    const named = design.dataImport.dataSource?.config.path;
    const isWindows = process.platform === 'win32';
    const allowed = await allowDesignOutput(settings, path, {
      ...designOutput(path, design.printLog, design.labelConfig),
      batch: design.dataImport.batchPath,
      data: named && resolveImportPathForCurrentPlatform(named, path, isWindows).resolvedPath,
    });
    console.log(allowed.length > 0 ? `Allowed ${allowed.join(' and ')}` : 'This design uses no other files.');
  } else if ((action === 'http' || action === 'mqtt') && (value === 'on' || value === 'off')) {
    settings.store({ [`${action}Enabled`]: value === 'on' });
    console.log(`${action.toUpperCase()} is ${value} from the next start.`);
  } else if (action === 'integrations' && URL.canParse(value) && URL.canParse(second)) {
    settings.store({ integrationService: value, pushService: second });
    console.log(`Integrations are set up by ${value} and speak through ${second}.`);
  } else
    throw new Error(
      'Usage: node scripts/settings.mjs pin FILE | allow FILE | http on|off | mqtt on|off | integrations SERVICE PUSH-SERVICE',
    );
};

try {
  await run(process.argv.slice(2));
} catch (error) {
  console.error(error.message);
  process.exitCode = 1;
}
