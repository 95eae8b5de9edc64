import type { OpenDialogOptions } from '../types';
import type { Page } from './page';

/** Files that a page keeps ready, under a number, until their paths are asked for. */
export interface KeptFiles {
  readonly number: number;
  readonly count: number;
}

/** Their paths on the disk, without those that never lay there. */
export const pathsOfFiles = async (page: Page, { number, count }: KeptFiles): Promise<string[]> => {
  const files = Array.from({ length: count }, (_, index) => `keptFiles.get(${number})[${index}]`);
  const paths = await Promise.all(files.map((file) => page.filePath(file)));
  return paths.filter((path) => path !== '');
};

/** Has the user choose files in the desktop's own dialog. */
export const chosenFiles = async (
  page: Page,
  { properties, filters = [] }: OpenDialogOptions,
): Promise<string[]> => {
  const multiple = properties?.includes('multiSelections') ?? false;
  const extensions = filters.flatMap((filter) => filter.extensions);
  const accept = extensions.includes('*') ? '' : extensions.map((extension) => `.${extension}`).join();
  const options = JSON.stringify({ accept, multiple });
  return pathsOfFiles(page, (await page.evaluate(`desktopPage.chooseFiles(${options})`, true)) as KeptFiles);
};

/** The files that the user copied in the system's file manager. */
export const copiedFiles = async (page: Page): Promise<string[]> => {
  // Keys and commands take different ways into the page: it must listen before the key is sent.
  await page.evaluate('desktopPage.expectPaste()');
  await page.edit('paste');
  return pathsOfFiles(page, (await page.evaluate('desktopPage.pastedFiles()')) as KeptFiles);
};
