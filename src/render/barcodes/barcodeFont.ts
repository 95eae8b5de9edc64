/*
 * Registers the inlined font with bwip-js, passing only what follows the data URL's comma.
 */
import font from '@expo-google-fonts/inconsolata/600SemiBold/Inconsolata_600SemiBold.ttf?inline';
import { loadFont } from 'bwip-js/browser';
import { LETTERS_FONT } from './westernText';

export const loadLettersFont = (): void => {
  loadFont(LETTERS_FONT, font.slice(font.indexOf(',') + 1));
};
