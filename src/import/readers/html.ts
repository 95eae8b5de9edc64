import { decode } from './decode';

// Shops and databases save a web page with a table under the name of a workbook. The library that reads it knows a few
// signs by name only.

const latin =
  'nbsp iexcl cent pound curren yen brvbar sect uml copy ordf laquo not shy reg macr deg plusmn sup2 sup3 acute micro para middot cedil sup1 ordm raquo frac14 frac12 frac34 iquest Agrave Aacute Acirc Atilde Auml Aring AElig Ccedil Egrave Eacute Ecirc Euml Igrave Iacute Icirc Iuml ETH Ntilde Ograve Oacute Ocirc Otilde Ouml times Oslash Ugrave Uacute Ucirc Uuml Yacute THORN szlig agrave aacute acirc atilde auml aring aelig ccedil egrave eacute ecirc euml igrave iacute icirc iuml eth ntilde ograve oacute ocirc otilde ouml divide oslash ugrave uacute ucirc uuml yacute thorn yuml';
const greek =
  'alpha beta gamma delta epsilon zeta eta theta iota kappa lambda mu nu xi omicron pi rho sigmaf sigma tau upsilon phi chi psi omega';

const capital = (name: string): string => name.slice(0, 1).toUpperCase() + name.slice(1);

const signs = new Map<string, string>([
  ...latin.split(' ').map((name, index) => [name, String.fromCharCode(160 + index)] as const),
  ...greek.split(' ').flatMap((name, index) => [
    [name, String.fromCharCode(945 + index)] as const,
    // The final sigma has no capital.
    ...(name === 'sigmaf' ? [] : [[capital(name), String.fromCharCode(913 + index)] as const]),
  ]),
  ...Object.entries({
    ...{ euro: '€', ndash: '–', mdash: '—', hellip: '…', bull: '•', trade: '™', permil: '‰', minus: '−' },
    ...{ lsquo: '‘', rsquo: '’', sbquo: '‚', ldquo: '“', rdquo: '”', bdquo: '„', lsaquo: '‹', rsaquo: '›' },
    ...{ OElig: 'Œ', oelig: 'œ', Scaron: 'Š', scaron: 'š', Yuml: 'Ÿ', fnof: 'ƒ', dagger: '†', Dagger: '‡' },
    ...{ le: '≤', ge: '≥', ne: '≠', asymp: '≈', infin: '∞', larr: '←', rarr: '→', thinsp: ' ', ensp: ' ' },
  }),
]);

/** These belong to the page itself. */
const isMarkup = (sign: string): boolean => /[<>&"']/.test(sign);

/** The page with letters in place of their names and numbers. */
export const withPlainSigns = (page: string): string =>
  page.replace(/&(?:#(x[\da-f]+|\d+)|(\w+));/gi, (whole, code?: string, name = '') => {
    const sign = code ? signOf(Number(code.replace(/^x/i, '0x'))) : signs.get(name);
    return sign === undefined || isMarkup(sign) ? whole : sign;
  });

/** Browsers take the numbers of the old Windows set for its signs: 128 is the euro. */
const signOf = (code: number): string | undefined => {
  if (code >= 128 && code < 160) return decode(Uint8Array.of(code), 'windows-1252');
  return code <= 0x10ffff ? String.fromCodePoint(code) : undefined;
};
