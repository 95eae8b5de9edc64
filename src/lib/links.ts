import { getPlatform, MAKER_URL, WEBSITE_URL } from './identity';

// All addresses that the program opens for its user, but for mails and those that he has given it himself.

/** Opens a chapter of the users' guide that comes with the program. */
const GUIDE_PREFIX = 'guide:';

/** A page of the program's website; without one the chapter of the guide that tells the same. */
const help = (chapter: string, page: string): string =>
  WEBSITE_URL ? `${WEBSITE_URL}/${page}` : `${GUIDE_PREFIX}${chapter}`;

/** Searches the website for a phrase. */
const search = (chapter: string, phrase: string): string =>
  help(chapter, `?s=${phrase.replaceAll(' ', '+')}`);

/** Empty where the build names no maker: there is nobody to visit or to ask. */
export const ORVANE_MAIN = MAKER_URL;
export const NEW_SUPPORT_REQUEST = MAKER_URL && `${MAKER_URL}/contact`;
export const HELPCENTER_MAIN = NEW_SUPPORT_REQUEST || help('the-first-label', '');

export const WEBSITE_MAIN = WEBSITE_URL || help('the-first-label', '');
/** A page that a link of ours names. */
export const websitePage = (page: string): string => help('the-first-label', page);

export const USBNotRespondingLink = help('label-printers', 'help/not-responding');
export const SUPPORTED_PRINTERS = help('label-printers', 'printers');
/** When USB and system printers are the same devices. */
export const PRINTER_SOURCES_HELP = help('label-printers', 'help/usb-and-system-printers');
export const CUSTOM_SHEET_HELP = help('sheets-of-labels', 'help/custom-label-on-a-sheet');

export const GETTING_STARTED_VIDEO = help(
  'the-first-label',
  `videos/getting-started-${getPlatform() === 'Win' ? 'windows' : 'mac'}`,
);

export const MARKUP_HELP = search('texts', 'text markup');
export const BARCODE_HELP = search('barcodes', 'barcode options');
export const SHARED_DATA_HELP = search('shared-lists', 'import shared data');
export const DPI_HELP = search('label-printers', 'Understanding Printer DPI');
export const BATCH_HELP = search('rows-from-files', 'Batch Import');
export const INTEGRATION_HELP = search('other-programs', 'Integration');
