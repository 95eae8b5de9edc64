import { DEFAULT_FONT_ID } from '../../src/model/constants';

// Faces that come with the application, under the ids that designs store.
export const regular = DEFAULT_FONT_ID;
export const semibold = 'SourceSansProSemiBold-SourceSansProSemiBold-100-5-';
export const bold = 'SourceSansProBold-SourceSansProBold-100-5-';
export const black = 'SourceSansProBlack-SourceSansProBlack-100-5-';
