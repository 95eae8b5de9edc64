import { writeTemp } from '../desktop/window/files';
import { forgetOldest } from '../lib/forgetOldest';
import { STORED_PICTURE } from '../model/packedPicture';
import { bytesOfBase64 } from '../render/images/base64';

const PICTURE = /xlink:href="(data:image\/([^",;]*);base64,([^"]*))"/g;

/** In characters. Shorter ones travel with their label sooner than they are written. */
const SHORTEST = 10_000;

/** The files of pictures that came again, by address. They go with their window: the label may be printed again. */
const files = new Map<string, string>();
const MOST_FILES = 20;

/**
 * Keeps a photo that stands on a thousand labels from being sent, kept and read a thousand times: from the second label on,
 * vectors name its temporary file.
 */
export class StoredPictures {
  private last = new Set<string>();

  /** The drawing of the next label, with files in place of the pictures that the last one showed as well. */
  async nameIn(svg: string): Promise<string> {
    const shown = new Set<string>();
    const paths = new Map<string, string>();
    for (const [, address, type, content] of svg.matchAll(PICTURE)) {
      if (address!.length < SHORTEST) continue;
      shown.add(address!);
      if (!files.has(address!) && this.last.has(address!)) {
        const ending = type === 'svg+xml' ? 'svg' : 'img';
        files.set(address!, await writeTemp(bytesOfBase64(content!), ending));
        forgetOldest(files, MOST_FILES);
      }
      const file = files.get(address!);
      if (file) paths.set(address!, file);
    }
    this.last = shown;
    if (paths.size === 0) return svg;
    return svg.replace(PICTURE, (whole, address: string) => {
      const path = paths.get(address);
      return path === undefined ? whole : `xlink:href="${STORED_PICTURE}${encodeURIComponent(path)}"`;
    });
  }
}
