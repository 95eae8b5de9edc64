import { filePaths } from '../../desktop/window/files';
import { request } from '../../messages/window/messages';

const isDesign = (path: string): boolean => /\.tq[ct]$/i.test(path);

/** Opens designs that are dropped anywhere on the window. Screens take other files where they have a use for them. */
export const openDroppedDesigns = (): void => {
  document.addEventListener('dragover', (event) => {
    if (event.defaultPrevented || !event.dataTransfer?.types.includes('Files')) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = 'copy';
  });
  document.addEventListener('drop', async (event) => {
    if (event.defaultPrevented || !event.dataTransfer) return;
    event.preventDefault();
    const paths = await filePaths([...event.dataTransfer.files]);
    for (const filePath of paths.filter(isDesign)) await request('openDesign', { filePath });
  });
};
