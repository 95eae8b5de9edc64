/** The names of a workbook's sheets, as its source's settings hold them. A stranger's design may hold anything. */
export const normalizeSheetNames = (names: unknown): readonly string[] =>
  Array.isArray(names) ? names.filter((name) => typeof name === 'string') : [];
