import { set_cptable } from '@e965/xlsx';
import { decode } from './decode';

// Workbooks of the time before 1997 hold their texts in the code page of their system. The library that reads them asks
// for each by its number.

const names: Readonly<Record<number, string>> = {
  437: 'cp850',
  720: 'cp720',
  737: 'cp737',
  775: 'cp775',
  850: 'cp850',
  852: 'cp852',
  857: 'cp857',
  861: 'cp861',
  862: 'cp862',
  866: 'ibm866',
  874: 'windows-874',
  932: 'shift_jis',
  936: 'gb18030',
  949: 'euc-kr',
  950: 'big5',
  1200: 'utf-16le',
  10000: 'macintosh',
  10007: 'x-mac-cyrillic',
  65001: 'utf-8',
};

const nameOf = (codePage: number): string => {
  if (codePage >= 1250 && codePage <= 1258) return `windows-${codePage}`;
  return names[codePage] ?? 'windows-1252';
};

export const loadCodePages = (): void =>
  set_cptable({
    utils: {
      decode: (codePage: number, bytes: ArrayLike<number>) =>
        decode(Uint8Array.from(bytes), nameOf(codePage)),
    },
  });
