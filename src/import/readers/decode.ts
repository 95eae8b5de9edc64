import { decode as decodeBytes } from 'iconv-lite';

export const decode = (bytes: Uint8Array, characterSet: string): string => {
  const text = decodeBytes(bytes, characterSet);
  // Vietnam's set has the tones as characters of their own, which nobody types or finds.
  return characterSet === 'windows-1258' ? text.normalize('NFC') : text;
};
