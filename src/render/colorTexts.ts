// Colours as people and data write them. Pure.

export const CSS_NAMED_COLORS: Readonly<Record<string, string>> = {
  black: '#000000',
  silver: '#c0c0c0',
  gray: '#808080',
  grey: '#808080',
  white: '#ffffff',
  maroon: '#800000',
  red: '#ff0000',
  purple: '#800080',
  fuchsia: '#ff00ff',
  magenta: '#ff00ff',
  green: '#008000',
  lime: '#00ff00',
  olive: '#808000',
  yellow: '#ffff00',
  navy: '#000080',
  blue: '#0000ff',
  teal: '#008080',
  aqua: '#00ffff',
  cyan: '#00ffff',
  orange: '#ffa500',
  coral: '#ff7f50',
  gold: '#ffd700',
  pink: '#ffc0cb',
  violet: '#ee82ee',
  indigo: '#4b0082',
  brown: '#a52a2a',
};

/** "#rrggbb" in lower case; null for a text that is no colour. */
export const normalizeColor = (text: string | null | undefined): string | null => {
  // Comes first, as the names and patterns below know lower case only and allow no blanks at the
  // ends.
  const color = text?.trim().toLowerCase();
  if (!color) return null;
  // A plain lookup would also find what every object inherits, such as "constructor".
  if (Object.hasOwn(CSS_NAMED_COLORS, color)) return CSS_NAMED_COLORS[color]!;
  if (/^#[0-9a-f]{6}$/.test(color)) return color;
  // Each digit is doubled: "#fab" becomes "#ffaabb".
  if (/^#[0-9a-f]{3}$/.test(color)) return `#${[...color.slice(1)].map((digit) => digit + digit).join('')}`;
  const rgb = RGB.exec(color)?.slice(1).map(Number);
  // The pattern lets three digits through, so 256 to 999 are turned down here.
  if (rgb) return rgb.every((level) => level <= 255) ? rgbToHex(rgb[0]!, rgb[1]!, rgb[2]!) : null;
  const cmyk = (COMPACT_CMYK.exec(color) ?? FUNCTIONAL_CMYK.exec(color))?.slice(1).map(Number);
  // Without a match `cmyk` is undefined, which ends in null just as a percentage above 100 does.
  return cmyk?.every((percent) => percent <= 100) ? cmykToHex(cmyk) : null;
};

/** A colour's name in lower case; anything else as it is. */
export const normalizeKeywordColor = <T>(color: T): T | string =>
  typeof color === 'string' && /^[a-z]+$/i.test(color.trim()) ? color.trim().toLowerCase() : color;

/**
 * Expects whole levels from 0 to 255. The padding keeps two digits for each: 1 becomes "01".
 */
export const rgbToHex = (red: number, green: number, blue: number): string =>
  `#${[red, green, blue].map((level) => level.toString(16).padStart(2, '0')).join('')}`;

/** A text such as "C0 M0 Y0 K100". */
export const hexToCmykString = (hex: string): string => {
  const digits = hex.replace('#', '').toLowerCase();
  // Any text without exactly six digits is written as no ink at all.
  if (digits.length !== 6) return cmykText(0, 0, 0, 0);
  const [red = 0, green = 0, blue = 0] = [0, 2, 4].map(
    (at) => Number.parseInt(digits.slice(at, at + 2), 16) / 255,
  );
  // Black is what the brightest level lacks; the other inks make up the rest.
  const black = 1 - Math.max(red, green, blue);
  // Pure black has to leave here, as `1 - black` would be a division by zero below.
  if (black >= 1) return cmykText(0, 0, 0, 100);
  // For "#ff8000" black is 0 and green 128 / 255, so magenta is 49.8, rounded to 50.
  const percent = (level: number): number => Math.round(((1 - level - black) / (1 - black)) * 100);
  return cmykText(percent(red), percent(green), percent(blue), Math.round(black * 100));
};

const NUMBER = String.raw`\s*(\d{1,3})\s*`;
const RGB = new RegExp(`^rgb\\(${NUMBER},${NUMBER},${NUMBER}\\)$`);
/**
 * Blanks may stand before the next letter, but not between a letter and its number. The last
 * letter may be k or b.
 */
const COMPACT_CMYK = /^c(\d{1,3})\s*m(\d{1,3})\s*y(\d{1,3})\s*[kb](\d{1,3})$/;
const FUNCTIONAL_CMYK = new RegExp(`^cmyk\\(${NUMBER},${NUMBER},${NUMBER},${NUMBER}\\)$`);

const cmykToHex = (percents: number[]): string => {
  const [cyan, magenta, yellow, black] = percents as [number, number, number, number];
  // Black darkens all three levels alike: without other inks, 50 gives 255 * 0.5 = 127.5, rounded
  // to 128 or "80".
  const level = (percent: number): number => Math.round(255 * (1 - percent / 100) * (1 - black / 100));
  return rgbToHex(level(cyan), level(magenta), level(yellow));
};

const cmykText = (cyan: number, magenta: number, yellow: number, black: number): string =>
  `C${cyan} M${magenta} Y${yellow} K${black}`;
