import { realpath } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { NoAnswer, reach } from '../../desktop/main/reach';
import type { WindowId } from '../../desktop/main/shell';
import type { OpenDialogResult } from '../../desktop/types';
import { hasHiddenWay, isLogFile } from '../../lib/dataFiles';
import { baseName, isAbsolute, pathFromFile, pathWithin } from '../../lib/paths';
import { handle } from '../../messages/main/registry';
import type { DesignOutput } from '../../messages/toMain';
import { requestCallbacks } from '../../remote/main/requestCallbacks';
import type { AppWindow } from './appWindow';
import type { MainContext } from './mainContext';
import type { SettingsStore } from './settings';

// A design says where its print log, pictures and PDF documents go. It may be a stranger's: a folder that the user
// never chose is confirmed once before anything is written there. Logs only ever add lines, so a folder that is
// known serves the logs of all designs; pictures replace others of their name, and data files are removed once they
// are printed, so each design is confirmed for them. So it is for a data file whose values go to web addresses.

/** A folder, or a data file. */
interface Place {
  readonly path: string;
  readonly use: keyof typeof uses;
}

const asFolder = {
  question: 'Allow This Folder?',
  wayOut: 'Open it in Tavrel, print it there once and allow the folder.',
};

/** What the user reads about a design and a place. */
const uses = {
  log: {
    ...asFolder,
    wish: (design: string, folder: string) =>
      `${design} wants to log its prints in the folder ${folder}, which was never chosen on this computer.`,
  },
  labels: {
    ...asFolder,
    wish: (design: string, folder: string) =>
      `${design} wants to save its labels in the folder ${folder} and to replace files of the same names there.`,
  },
  batch: {
    ...asFolder,
    wish: (design: string, folder: string) =>
      `${design} wants to print every data file that is put into the folder ${folder}, and to remove it then.`,
  },
  data: {
    question: 'Allow This File?',
    wayOut: 'Open it in Tavrel and allow the file.',
    wish: (design: string, file: string) =>
      `${design} wants to send what stands in ${file} to the web addresses of its pictures. The file was never chosen for it on this computer.`,
  },
};

export const registerOutputHandlers = (context: MainContext): void => {
  handle('allowOutput', async (output, id) => {
    const window = await context.windowManager.windowOf(id);
    if (!window) return false;
    for (const place of await placesOf(output, window.file ?? window.name)) {
      if (isAllowed(context.settings, window, place)) continue;
      // Pictures are loaded without knowing for whom.
      const isForProgram = output.command || (place.use === 'data' && hasCommands(window));
      if (isForProgram) throw new Error(`${wishOf(window, place)} ${uses[place.use].wayOut}`);
      if (!(await confirm(context, window, place))) return false;
    }
    return true;
  });
  handle('dataFileChosen', (path, id) => outputFoldersChosen(context, id, { filePaths: [path] }));
};

const hasCommands = ({ id }: AppWindow): boolean =>
  requestCallbacks.ofWindow(id).some(({ isOfProgram }) => isOfProgram);

/** The user has chosen folders, or a data file, in the window. */
export const outputFoldersChosen = async (
  context: MainContext,
  id: WindowId,
  { filePaths }: Pick<OpenDialogResult, 'filePaths'>,
): Promise<void> => {
  const window = await context.windowManager.windowOf(id);
  if (!window) return;
  for (const path of filePaths) window.outputFolders.add(await realPath(path));
  keepOutputFolders(context, window);
};

/** Remembers for the design's file what was chosen in its window. */
export const keepOutputFolders = ({ settings }: MainContext, { file, outputFolders }: AppWindow): void =>
  allowPlaces(settings, file, [...outputFolders]);

/** Allows what the design in the file asks for. */
export const allowDesignOutput = async (
  settings: SettingsStore,
  file: string,
  output: DesignOutput,
): Promise<string[]> => {
  const paths = (await placesOf(output, file)).map(({ path }) => path);
  allowPlaces(settings, file, paths);
  return paths;
};

const allowPlaces = (settings: SettingsStore, file: string | null, paths: readonly string[]): void => {
  const known = settings.settingValue('outputFolders');
  const chosen = paths.map((path) => {
    const designs = known[path] ?? [];
    return [path, !file || designs.includes(file) ? designs : [...designs, file]] as const;
  });
  if (chosen.some(([path, designs]) => known[path] !== designs))
    settings.store({ outputFolders: { ...known, ...Object.fromEntries(chosen) } });
};

/** The real places: an archive can bring a link beside the design that leads anywhere. */
const placesOf = async (
  { log, labels, batch, data, command }: DesignOutput,
  design: string,
): Promise<Place[]> => {
  const places: Place[] = [];
  const folder = labels && pathFromFile(design, labels);
  // The program that asks for a picture gets it instead of a file.
  if (folder && requestCallbacks.get(command)?.wants !== 'picture')
    places.push({ path: await realPath(folder), use: 'labels' });
  if (batch) places.push({ path: await realPath(batch), use: 'batch' });
  if (data) places.push({ path: await realPath(data), use: 'data' });
  if (!log) return places;
  const path = await realPath(log);
  if (!isLogFile(basename(path)))
    throw new Error(`The print log leads to ${path}, where nothing can be logged.`);
  // Whoever put the design there could have put the log beside it, but not where a program keeps its settings.
  const beside = isAbsolute(design) && (await realPath(dirname(design)));
  const isBeside = beside && pathWithin(beside, path) !== null && !hasHiddenWay(beside, path);
  return isBeside ? places : [...places, { path: dirname(path), use: 'log' }];
};

const isAllowed = (settings: SettingsStore, window: AppWindow, { path, use }: Place): boolean => {
  if (window.outputFolders.has(path)) return true;
  const designs = settings.settingValue('outputFolders')[path];
  if (designs !== undefined && (use === 'log' || designs.includes(window.file ?? ''))) return true;
  // Files of a folder that the design may print from come and go.
  return use === 'data' && isAllowed(settings, window, { path: dirname(path), use: 'batch' });
};

const wishOf = ({ name }: AppWindow, { path, use }: Place): string =>
  uses[use].wish(isAbsolute(name) ? baseName(name) : 'This design', path);

const confirm = async (context: MainContext, window: AppWindow, place: Place): Promise<boolean> => {
  const { response } = await (await context.shell).messageBox(window.id, {
    type: 'question',
    title: uses[place.use].question,
    message: wishOf(window, place),
    buttons: ['Allow', 'Cancel'],
    defaultId: 1,
    cancelId: 1,
  });
  if (response !== 0) return false;
  window.outputFolders.add(place.path);
  keepOutputFolders(context, window);
  return true;
};

/** Also of a file that isn't there yet. */
const realPath = async (path: string): Promise<string> =>
  reach(path, () => realpath(path)).catch(async (error: Error) => {
    if (error instanceof NoAnswer) throw error;
    return join(await realpath(dirname(path)).catch(() => dirname(path)), basename(path));
  });
