import { loadDates, parseToDate, setDateLocale } from '../../../variables/dates';
import { cellFormats, formatsOf } from '../cellFormats';

/** The dates of cells that are read as another day, in any of the locales. Browsers have other tables than Node. */
export const misreadDates = async (locales: readonly { readonly value: string }[]): Promise<string[]> => {
  await loadDates();
  const further = ['en-DE', 'en-HK', 'es-US', 'zh-Hans-CN'];
  return [...locales.map(({ value }) => value), ...further].flatMap((locale) => {
    setDateLocale(locale);
    const styles = '<cellXfs count="2"><xf numFmtId="14"/><xf numFmtId="22"/></cellXfs>';
    const texts = cellFormats(styles, formatsOf(false, locale)).map(({ write }) => write(46_480.5));
    const misread = texts.filter((text) => parseToDate(text)?.toDateString() !== 'Sat Apr 03 2027');
    return misread.map((text) => `${locale}: ${text}`);
  });
};
