import { useEffect, useState } from 'react';
import { fileUrl } from '../../desktop/window/files';
import type { FontEntry } from '../../model/records';

/** Fonts that only rush by while the list is scrolled are not loaded. */
const REST_MS = 100;

/** A family that writes in this font. It is loaded while something shows it, and only then. */
export const useFontSample = ({ uuid, raw }: FontEntry): string | undefined => {
  const [family, setFamily] = useState<string>();
  const { path, postscriptName } = raw;
  useEffect(() => {
    const name = `sample-${uuid}`;
    const source = `local('${CSS.escape(postscriptName)}'), url('${fileUrl(path)}')`;
    const face = new FontFace(name, source);
    const timer = setTimeout(async () => {
      document.fonts.add(face);
      // A font that can't be read is named in the panel's letters.
      await face.load().then(
        () => setFamily(name),
        () => {},
      );
    }, REST_MS);
    return () => {
      clearTimeout(timer);
      document.fonts.delete(face);
    };
  }, [uuid, path, postscriptName]);
  return family;
};
