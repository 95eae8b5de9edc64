import { folders, makeFolder, readBytes, stat, writeFile } from '../../desktop/window/files';
import { extractTtfFromTtc } from '../../lib/fontCollection';
import { extensionOf, folderOf, joinPath } from '../../lib/paths';
import type { FontDescription } from '../../model/records';

const EXTRACTED = 'fonts-extracted';

/** Collections that gave no font in this window; they are not read again. */
const failedTtcPaths = new Set<string>();

/**
 * The file to load a font from. A page can't load one font of a collection, so that is cut out into a file of
 * its own, once for all windows and runs.
 */
export const dynamicPath = async ({
  path,
  postscriptName,
}: Pick<FontDescription, 'path' | 'postscriptName'>): Promise<string> => {
  if (extensionOf(path) !== '.ttc' || failedTtcPaths.has(path)) return path;
  const { userData } = await folders();
  const extracted = joinPath(userData, EXTRACTED, `${plainFileName(postscriptName)}.ttf`);
  if (await stat(extracted)) return extracted;
  try {
    const font = extractTtfFromTtc(await readBytes(path), postscriptName);
    if (font) {
      await makeFolder(folderOf(extracted));
      await writeFile(extracted, font);
      return extracted;
    }
  } catch (error) {
    console.error('BrowserFontManager dynamicPath extractTtfFromTtc error', error);
  }
  failedTtcPaths.add(path);
  console.warn('BrowserFontManager dynamicPath could not generate ttf from', path);
  return path;
};

/** The name comes from inside a font file, so it may hold anything. */
const plainFileName = (name: string): string =>
  name.replace(/[^\w.-]/g, (character) => `_${character.charCodeAt(0).toString(16).padStart(4, '0')}`);
