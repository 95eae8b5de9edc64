/*
 * Hands over the environment and 'linux' explicitly, so the results depend neither on the
 * variables nor on the system of the machine.
 */
import { expect, test } from 'vitest';
import { systemLocale } from './systemLocale';

test.each([
  [{ LANG: 'de_DE.UTF-8' }, 'de-DE'],
  [{ LANG: 'en_US.UTF-8', LC_TIME: 'de_DE.UTF-8' }, 'en-DE'],
  [{ LANG: 'en_US.UTF-8', LC_TIME: 'de_DE.UTF-8', LC_ALL: 'fr_CH' }, 'fr-CH'],
  [{ LANG: 'sr_RS@latin' }, 'sr-RS'],
  [{ LANG: 'C', LC_TIME: 'en_GB' }, 'en-GB'],
  [{ LANG: 'C.UTF-8' }, null],
  [{}, null],
])('%j is %s', (env, locale) => {
  expect(systemLocale(env, 'linux')).toBe(locale);
});
