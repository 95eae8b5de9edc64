/**
 * The same text for all ways of writing its letters: FINDIK, fındık and Fındik are one. Turkish has two letters for "i",
 * and which capital belongs to which depends on the writer.
 */
export const foldedLetters = (text: string): string =>
  text.normalize('NFKD').replace(/\p{M}/gu, '').toLowerCase().replaceAll('ı', 'i').replaceAll('ς', 'σ');
