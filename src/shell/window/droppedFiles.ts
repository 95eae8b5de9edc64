import { showErrorBox } from '../../actions/window/windowDialogs';
import { filePaths } from '../../desktop/window/files';
import { importableText, isImportable } from '../../import/importable';
import { request } from '../../messages/window/messages';
import { isDesignFile } from '../../model/designName';

/** What becomes of dropped files, whose paths take a moment to be found. */
type Take = (paths: Promise<readonly string[]>) => Promise<unknown>;

const openDesigns: Take = async (paths) => {
  for (const filePath of await paths) await request('openDesign', { filePath });
};

/** By the names of the files that they take. */
const takers = new Map<(name: string) => boolean, Take>([[isDesignFile, openDesigns]]);

/** Gives the window files of one kind when they are dropped anywhere on it. */
export const takeDroppedFiles = (isTaken: (name: string) => boolean, take: Take): void => {
  takers.set(isTaken, take);
};

/** Screens take other files where they have a use for them. */
export const followDroppedFiles = (): void => {
  document.addEventListener('dragover', (event) => {
    if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'copy';
  });
  // Before the canvas library, which keeps for itself whatever falls on a text.
  document.addEventListener('drop', (event) => drop(event), true);
  document.addEventListener('drop', (event) => {
    const [file] = event.dataTransfer?.files ?? [];
    if (file && !event.defaultPrevented) void tellUnused(file);
  });
};

const tellUnused = ({ name, type }: File): Promise<void> => {
  if (type.startsWith('image/'))
    return showErrorBox(
      'No Image',
      `"${name}" can't be dropped here. In a design, Image > Static adds JPEG, PNG, GIF, SVG, PDF and TIFF files.`,
    );
  return showErrorBox(
    'Import Error',
    isImportable(name) ? `"${name}" can't be used here. Please drop it on a design.` : importableText(name),
  );
};

const drop = (event: DragEvent): void => {
  const files = [...(event.dataTransfer?.files ?? [])];
  for (const [isTaken, take] of takers) {
    const taken = files.filter(({ name }) => isTaken(name));
    if (taken.length === 0) continue;
    event.preventDefault();
    event.stopPropagation();
    void take(filePaths(taken));
  }
};
