import { DefeatWhite } from '../model/constants';

// A white that the user has chosen is stored as a near-white, and shown as white.

const PURE_WHITE = '#FFFFFF';
const isColor = (color: string, other: string): boolean => color.toUpperCase() === other;

export const toDisplayColor = (color: string): string => (isColor(color, DefeatWhite) ? PURE_WHITE : color);

export const toStoredColor = (color: string): string =>
  isColor(color, PURE_WHITE) || isColor(color, DefeatWhite) ? DefeatWhite : color;
