import { decodeDos } from './dosSets';

/** In one piece, Node decodes windows-1252 as Latin-1, which has no euro sign. */
export const decode = (bytes: Uint8Array, characterSet: string): string => {
  const dos = decodeDos(bytes, characterSet);
  if (dos !== null) return dos;
  const decoder = new TextDecoder(characterSet);
  const text = decoder.decode(bytes, { stream: true }) + decoder.decode();
  // Vietnam's set has the tones as characters of their own, which nobody types or finds.
  return characterSet === 'windows-1258' ? text.normalize('NFC') : text;
};
