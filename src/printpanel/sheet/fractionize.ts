/**
 * Turns common decimals into fraction signs by matching the digits after the point as text: '0.25'
 * becomes ¼, while '0.50' stays as written.
 */
const fractions: Readonly<Record<string, string>> = {
  '25': '¼',
  '333': '⅓',
  '5': '½',
  '375': '⅜',
  '625': '⅝',
  '666': '⅔',
  '75': '¾',
};

/** A measure as people write it: 2.625 is 2⅝. */
export const fractionize = (measure: string | number | null | undefined): string => {
  const text = String(measure ?? '');
  const [whole, decimals = ''] = text.split('.');
  const fraction = Object.hasOwn(fractions, decimals) ? fractions[decimals] : undefined;
  if (!fraction) return text;
  return (whole === '0' ? '' : whole) + fraction;
};
