import { set_cptable } from '@e965/xlsx';
import { encodingExists } from 'iconv-lite';
import { decode } from './decode';

/**
 * Workbooks of the time before 1997 hold their texts in the code page of their system. The library that reads them asks
 * for each by its number.
 */
export const loadCodePages = (): void =>
  set_cptable({
    utils: {
      decode: (codePage: number, bytes: ArrayLike<number>) => {
        const name = [`cp${codePage}`, String(codePage)].find(encodingExists);
        return decode(Uint8Array.from(bytes), name ?? 'windows-1252');
      },
    },
  });
