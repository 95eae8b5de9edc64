/*
 * Changes the program's settings by one command per run. The first argument picks an entry of the
 * command table; then a root process takes on the account that owns the data folder, the run ends
 * if the program is running, and the settings store is opened and handed to the command. A command
 * returns the line to print or throws, and what it throws ends as a message on stderr with exit
 * code 1.
 */
import { existsSync, readFileSync, realpathSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { folders } from '../src/desktop/main/folders';
import { isRunning } from '../src/desktop/main/singleInstance';
import { resolveImportPathForCurrentPlatform } from '../src/import/storedPath';
import { appSavedRecordFromJSON } from '../src/model/designFile';
import { designNameOf } from '../src/model/designName';
import { designOutput } from '../src/printjobs/designOutput';
import { pin, unpin } from '../src/shell/main/documentLists';
import { documentLists } from '../src/shell/main/documents';
import { allowDesignOutput } from '../src/shell/main/outputFolders';
import { SettingsStore } from '../src/shell/main/settings';

// Sets the program up by commands, while it doesn't run.

type Command = (settings: SettingsStore, first: string, second: string) => Promise<string> | string;

/**
 * Makes the command for one switch. "http on" stores httpEnabled as true; any word but "on" and
 * "off", such as "ON", gets the usage instead of counting as off.
 */
const switchServer =
  (setting: 'httpEnabled' | 'mqttEnabled', name: string): Command =>
  (settings, value) => {
    if (value !== 'on' && value !== 'off') throw new Error(usage());
    settings.store({ [setting]: value === 'on' });
    return `${name} is ${value} from the next start.`;
  };

/**
 * The path is made absolute, as the next run may start in another folder. A design that is pinned
 * already gives the same answer again.
 */
const pinDesign: Command = (settings, file) => {
  const path = resolve(file);
  if (!existsSync(path)) throw new Error(`There is no design at ${path}`);
  const lists = documentLists(settings);
  const pinned = lists.pinnedDocs.includes(path) ? lists : pin(lists, path);
  if (!pinned) throw new Error('Another design of this name is pinned.');
  settings.store(pinned);
  return `Pinned ${path}`;
};

/**
 * A full path wins over a name. A name counts only without a slash, so "other/hello.tqc" doesn't
 * unpin "labels/hello.tqc".
 */
const unpinDesign: Command = (settings, design) => {
  const lists = documentLists(settings);
  const path =
    lists.pinnedDocs.find((pinned) => pinned === resolve(design)) ??
    lists.pinnedDocs.find((pinned) => designNameOf(pinned) === designNameOf(design) && !/[\\/]/.test(design));
  if (path === undefined)
    throw new Error(`${design} is not pinned. These are: ${lists.pinnedDocs.join(', ') || 'none'}`);
  settings.store(unpin(lists, path));
  return `Unpinned ${path}`;
};

/**
 * Links are resolved first, so that the permission goes to the real file; a missing file throws
 * here.
 */
const allowOutput: Command = async (settings, file) => {
  const path = realpathSync(file);
  const design = appSavedRecordFromJSON(readFileSync(path, 'utf8'));
  const named = design.dataImport.dataSource?.config.path;
  const allowed = await allowDesignOutput(settings, path, {
    ...designOutput(path, design.printLog, design.labelConfig),
    batch: design.dataImport.batchPath,
    data:
      named && resolveImportPathForCurrentPlatform(named, path, process.platform === 'win32').resolvedPath,
  });
  return allowed.length > 0 ? `Allowed ${allowed.join(' and ')}` : 'This design uses no other files.';
};

/**
 * Both addresses must parse before either is stored, so a wrong one changes nothing.
 */
const setUpIntegrations: Command = (settings, service, push) => {
  if (!URL.canParse(service) || !URL.canParse(push)) throw new Error(usage());
  settings.store({ integrationService: service, pushService: push });
  return `Integrations are set up by ${service} and speak through ${push}.`;
};

/** Each with its arguments and what it does. */
const commands: Readonly<Record<string, readonly [Command, string, string]>> = {
  pin: [pinDesign, 'FILE', 'lets other programs print the design'],
  unpin: [unpinDesign, 'FILE or NAME', 'ends that'],
  allow: [
    allowOutput,
    'FILE',
    'lets the design write its log and pictures and send its rows where it says, and its batch folder print',
  ],
  http: [switchServer('httpEnabled', 'HTTP'), 'on|off', 'for programs that print by HTTP'],
  mqtt: [switchServer('mqttEnabled', 'MQTT'), 'on|off', 'for programs that print by MQTT'],
  integrations: [setUpIntegrations, 'SERVICE PUSH-SERVICE', 'the addresses of a push service'],
};

const usage = (): string =>
  [
    'Usage:',
    ...Object.entries(commands).map(([name, [, given, what]]) => `  ${name} ${given}: ${what}`),
  ].join('\n');

/**
 * Root sets up the program of another account as that account: what root wrote, the program could neither read nor
 * change, and what only root can read, it could not print.
 */
const becomeOwner = (): void => {
  if (process.getuid?.() !== 0) return;
  let folder = resolve(process.env.TAVREL_DATA || homedir());
  // Before the first start there may be no data folder. For "/home/ann/data" the owner of
  // "/home/ann" then decides.
  while (!existsSync(folder)) folder = dirname(folder);
  const { uid, gid } = statSync(folder);
  if (uid === 0) return;
  // The order matters: once setuid has given up root, the process may no longer change its groups.
  process.setgroups!([gid]);
  try {
    (process as { initgroups?(user: number, group: number): void }).initgroups?.(uid, gid);
  } catch {
    // An account without a name has no other groups.
  }
  process.setgid!(gid);
  process.setuid!(uid);
};

const run = async ([name = '', first = '', second = '']: readonly string[]): Promise<void> => {
  // An inherited name such as "constructor" is no command. Each command needs an argument, so
  // "pin" alone gets the usage too.
  const [command] = (Object.hasOwn(commands, name) && commands[name]) || [];
  if (!command || !first) throw new Error(usage());
  becomeOwner();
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
  console.log(await command(settings, first, second));
};

// What the program notes for its own log is not asked for here.
console.info = () => {};
// Sets the code instead of exiting at once, so that pending output is still written.
run(process.argv.slice(2)).catch((error: Error) => {
  console.error(error.message);
  process.exitCode = 1;
});
