/*
 * Wraps a font catalogue in a record and hands that same object to the browser font manager first,
 * then to the store.
 */
import { FontMapRecord } from '../../model/records';
import { type AppThunk, FONT_UPDATE } from '../../model/store';
import { BrowserFontManager } from '../../render/fonts/BrowserFontManager';

/** The fonts that the design may use. */
export const takeFonts =
  (catalogue: FontMapRecord): AppThunk =>
  (dispatch) => {
    const fonts = FontMapRecord(catalogue);
    BrowserFontManager.getInstance().fonts = fonts;
    dispatch(FONT_UPDATE({ fonts }));
  };
