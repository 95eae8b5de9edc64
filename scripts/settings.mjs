// Pins a design and switches the servers for other programs, on computers without a display:
//   node scripts/settings.mjs pin FILE
//   node scripts/settings.mjs http on
//   node scripts/settings.mjs mqtt off
import { existsSync, readFileSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { ensurePackages } from './ensure.mjs';

ensurePackages();
const { register } = await import('tsx/esm/api');
register();
const { folders } = await import('../src/desktop/main/folders.ts');
const { pin } = await import('../src/shell/main/documentLists.ts');
const { documentLists } = await import('../src/shell/main/documents.ts');
const { SettingsStore } = await import('../src/shell/main/settings.ts');

// What the program notes for its own log is not asked for here.
console.info = () => {};

const isRunning = (folder) => {
  try {
    return process.kill(Number(readFileSync(join(folder, 'instance.lock'), 'utf8')), 0);
  } catch {
    return false;
  }
};

const run = ([action, value]) => {
  const { userData } = folders();
  if (isRunning(userData)) throw new Error('Tavrel is running and keeps its own settings: end it first.');
  const settings = new SettingsStore(
    join(userData, 'Settings'),
    Intl.DateTimeFormat().resolvedOptions().locale,
  );
  if (action === 'pin' && value) {
    const path = resolve(value);
    if (!existsSync(path)) throw new Error(`There is no design at ${path}`);
    const lists = documentLists(settings);
    const pinned = lists.pinnedDocs.includes(path) ? lists : pin(lists, path);
    if (!pinned) throw new Error('Another design of this name is pinned.');
    settings.store(pinned);
    console.log(`Pinned ${path}`);
  } else if ((action === 'http' || action === 'mqtt') && (value === 'on' || value === 'off')) {
    settings.store({ [`${action}Enabled`]: value === 'on' });
    console.log(`${action.toUpperCase()} is ${value} from the next start.`);
  } else throw new Error('Usage: node scripts/settings.mjs pin FILE | http on|off | mqtt on|off');
};

try {
  run(process.argv.slice(2));
} catch (error) {
  console.error(error.message);
  process.exitCode = 1;
}
