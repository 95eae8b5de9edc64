import { stat } from '../../desktop/window/files';
import { folderOf, isAbsolute, joinPath } from '../../lib/paths';
import { request } from '../../messages/window/messages';
import { getOpenFile } from '../../model/openFile';

interface ImageQuestion {
  readonly title: string;
  readonly message: string;
  readonly multiple?: boolean;
  readonly pdf?: boolean;
}

const pictures = ['jpeg', 'jpg', 'png', 'gif', 'svg', 'tiff', 'tif'];

/** Asks for picture files; none when the user cancels. */
export const chooseImages = async ({
  title,
  message,
  multiple = false,
  pdf = false,
}: ImageQuestion): Promise<readonly string[]> => {
  try {
    const { canceled, filePaths } = await request('openDialog', {
      title,
      message,
      buttonLabel: 'Add',
      properties: multiple ? ['openFile', 'multiSelections'] : ['openFile'],
      filters: [{ name: 'Images', extensions: pdf ? [...pictures, 'pdf'] : pictures }],
    });
    return canceled ? [] : filePaths;
  } catch (error) {
    console.error('openImage:', error);
    return [];
  }
};

/**
 * Shows a picture's file in its folder, or the folder in which it should lie. Nothing is opened with its program: the
 * path may have come with a stranger's design.
 */
export const tryShowFileAtPath = async (path: string): Promise<void> => {
  const design = getOpenFile().path;
  const full = isAbsolute(path) || !design ? path : joinPath(folderOf(design), path);
  for (const candidate of [full, folderOf(full)]) {
    const found = await stat(candidate).catch(() => null);
    if (!found) continue;
    await request(found.kind === 'folder' ? 'openFile' : 'showInFolder', candidate);
    return;
  }
  console.info('tryShowFileAtPath: nothing to show');
};
