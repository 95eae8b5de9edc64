import { access } from 'node:fs/promises';
import { resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { reach } from '../../desktop/main/reach';
import type { Start } from '../../desktop/main/singleInstance';
import { isImportable, oneListText, oneListTitle } from '../../import/importable';
import { baseName, extensionOf } from '../../lib/paths';
import { isDesignFile } from '../../model/designName';
import { LinkPrefix } from '../../remote/main/urlOpener';
import type { WindowCallback } from './appWindow';
import { type MainContext, showErrorBox } from './mainContext';
import { checkReadable, tryOpenDesignAtPath } from './openDesign';
import type { WindowManager } from './windowManager';
import { newDesign } from './windowRequests';

/** What became of the arguments. */
interface Outcome {
  /** Something was opened, or is on its way. */
  readonly taken: boolean;
  readonly failed: boolean;
}

/** Opens what the program was started with, Home when that is nothing; ends it when all of it failed. */
export const openStart = async (context: MainContext, start: Start): Promise<void> => {
  const { taken, failed } = await openArguments(context, start);
  if (taken) return;
  if (!failed) context.windowManager.showHomeWindow();
  else if (!context.windowManager.hasWindowInSight()) {
    console.info('MAIN: quitting due to failed document open');
    context.windowManager.beforeQuit();
  }
};

/** A later start without anything to open brings the application to the front. */
export const openSecondStart = async (context: MainContext, start: Start): Promise<void> => {
  const { taken, failed } = await openArguments(context, start);
  if (taken || failed) return;
  if (process.platform === 'darwin') context.windowManager.activate();
  else context.windowManager.showHomeWindow();
};

const openArguments = async (context: MainContext, { cwd, argv }: Start): Promise<Outcome> => {
  const given = argv.filter((argument) => !argument.startsWith('--'));
  const missing = await missingAmong(given, cwd);
  const found = given.filter((argument) => !missing.includes(argument));
  const [dataFile, ...otherLists] = found.filter(isImportable);
  const importData: WindowCallback = (window) => {
    if (dataFile) window.send('importFile', pathOf(dataFile, cwd));
  };
  // Rows without a design get a new one.
  if (dataFile && !given.some(isDesignFile)) newDesign(context, undefined, importData);
  if (dataFile && otherLists.length > 0)
    void showErrorBox(context, oneListTitle, oneListText(baseName(dataFile), otherLists.map(baseName)));
  const open = (chosen: readonly string[]) =>
    Promise.all(chosen.map((argument) => openArgument(context, argument, cwd, importData)));
  // What is missing is told in front of the windows that open.
  const opened = [...(await open(found)), ...(await open(missing))];
  return { taken: opened.includes(true), failed: opened.includes(false) };
};

/** The arguments that name a file which isn't there, or whose folder doesn't answer. */
const missingAmong = async (given: readonly string[], cwd: string): Promise<readonly string[]> => {
  const isMissing = async (argument: string): Promise<boolean> => {
    if (argument.startsWith(LinkPrefix)) return false;
    const path = pathOf(argument, cwd);
    return reach(path, () => access(path)).then(
      () => false,
      () => true,
    );
  };
  const answers = await Promise.all(given.map(isMissing));
  return given.filter((_, index) => answers[index]);
};

/** Undefined for an argument that is nothing to open. */
const openArgument = async (
  context: MainContext,
  argument: string,
  cwd: string,
  onDesign: WindowCallback,
): Promise<boolean | undefined> => {
  if (context.links.handleURLOpen?.(argument, { folder: cwd })) return true;
  if (argument.startsWith(LinkPrefix)) return undefined;
  const path = pathOf(argument, cwd);
  console.info(`MAIN: starting with: ${path}`);
  if (isDesignFile(path)) return tryOpenDesignAtPath(context, path, { onShow: onDesign });
  if (isImportable(path)) return checkReadable(context, path);
  if (extensionOf(path) === '.pdf') {
    printPdfPathsFromHome(context.windowManager, path);
    return true;
  }
  if (extensionOf(path) === '.tqb' && context.links.openBatchFile) {
    context.links.openBatchFile(path).catch((error: Error) => console.error(`${path}: ${error.message}`));
    return true;
  }
  return undefined;
};

/** An address that names no file here stays as it is: the user reads it when it can't be opened. */
const pathOf = (argument: string, cwd: string): string => {
  if (!argument.startsWith('file:')) return resolve(cwd, argument);
  try {
    return fileURLToPath(argument);
  } catch {
    return argument;
  }
};

const printPdfPathsFromHome = (windowManager: WindowManager, path: string): void =>
  windowManager.showHomeWindow((home) => home.send('printPDFs', { paths: [path], showError: true }));
