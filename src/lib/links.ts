import { getPlatform, MAKER_URL, WEBSITE_URL } from './identity';

// Addresses that the screens open in the user's browser.

export const ORVANE_MAIN = MAKER_URL;
export const HELPCENTER_MAIN = `${ORVANE_MAIN}/contact`;
export const NEW_SUPPORT_REQUEST = `${ORVANE_MAIN}/contact`;

export const USBNotRespondingLink = `${WEBSITE_URL}/help/not-responding`;

/** When USB and system printers are the same devices. */
export const PRINTER_SOURCES_HELP = `${WEBSITE_URL}/help/usb-and-system-printers`;
export const CUSTOM_SHEET_HELP = `${WEBSITE_URL}/help/custom-label-on-a-sheet`;

export const gettingStartedVideo = (): string =>
  `${WEBSITE_URL}/videos/getting-started-${getPlatform() === 'Win' ? 'windows' : 'mac'}`;

/** Searches the website for a phrase. */
export const TVWebsiteSearchURL = (phrase: string): string =>
  `${WEBSITE_URL}/?s=${phrase.replaceAll(' ', '+')}`;

export const MARKUP_HELP = TVWebsiteSearchURL('text markup');
export const BARCODE_HELP = TVWebsiteSearchURL('barcode options');
export const SHARED_DATA_HELP = TVWebsiteSearchURL('import shared data');
