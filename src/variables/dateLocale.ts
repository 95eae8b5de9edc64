/// <reference path="./moment.d.ts" />
import moment from 'moment/min/moment-with-locales.js';
import { dateOrder } from '../lib/dateOrder';
import { foundOnce } from '../lib/foundOnce';

/** Languages that the library knows under another name. */
const otherNames: Readonly<Record<string, string>> = {
  hy: 'hy-am',
  jw: 'jv',
  mo: 'ro',
  no: 'nb',
  oc: 'oc-lnc',
  pa: 'pa-in',
  sh: 'bs',
  ug: 'ug-cn',
  zh: 'zh-cn',
};

/**
 * The library's name for a locale. It has the English of a few countries only, and would read 3/4/2027 as Americans do
 * for all others.
 */
export const libraryLocale = foundOnce((locale): string => {
  const found = moment()
    .locale(/^zh-hant/i.test(locale) ? 'zh-tw' : locale)
    .locale();
  if (found !== 'en') return found;
  const [language = ''] = locale.toLowerCase().split('-', 1);
  return otherNames[language] ?? (dateOrder(locale).order === 'DMY' ? 'en-gb' : 'en');
});
