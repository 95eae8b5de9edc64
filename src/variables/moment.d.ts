/**
 * Gives moment's bundle of all locales the types of the plain package.
 */
declare module 'moment/min/moment-with-locales.js' {
  import moment from 'moment';
  export default moment;
}
