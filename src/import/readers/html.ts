import { decodeHTML } from 'entities';

/**
 * The page with letters in place of their names and numbers. Shops and databases save a web page with a table under the
 * name of a workbook, and the library that reads it knows a few signs by name only.
 */
export const withPlainSigns = (page: string): string =>
  page.replace(/&(?:#x?[\da-f]+|\w+);/gi, (whole) => {
    const sign = decodeHTML(whole);
    // These belong to the page itself.
    return /[<>&"']/.test(sign) ? whole : sign;
  });
