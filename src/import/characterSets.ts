/** Sets of texts that aren't Unicode, by the names that designs keep. What a file doesn't tell for certain can be chosen. */
export const characterSets: Readonly<Record<string, string>> = {
  'windows-1252': 'Western',
  'windows-1250': 'Central European',
  'windows-1251': 'Cyrillic',
  'windows-1253': 'Greek',
  'windows-1254': 'Turkish',
  'windows-1257': 'Baltic',
  cp850: 'Western (DOS)',
  cp852: 'Central European (DOS)',
  ibm866: 'Cyrillic (DOS)',
  cp737: 'Greek (DOS)',
  cp857: 'Turkish (DOS)',
};
