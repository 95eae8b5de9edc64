import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';

type Environment = Readonly<Record<string, string | undefined>>;

/**
 * The language and region that the user has set, such as "en-DE" for an English desktop in Germany. Null when none is told:
 * services start programs with LANG=C.
 */
export const systemLocale = (
  env: Environment = process.env,
  platform: NodeJS.Platform = process.platform,
): string | null => {
  if (platform === 'linux') return localeOf(env);
  // A service has no session of its own.
  if (platform === 'win32') return env.SESSIONNAME ? Intl.DateTimeFormat().resolvedOptions().locale : null;
  try {
    const name = execFileSync('defaults', ['read', '-g', 'AppleLocale'], { encoding: 'utf8', timeout: 2000 });
    return localeName(name.trim());
  } catch {
    return localeOf(env);
  }
};

/** What the computer was set up with, for users who have told nothing. */
export const computerLocale = (): string => {
  for (const path of ['/etc/locale.conf', '/etc/default/locale'])
    try {
      const lines = readFileSync(path, 'utf8').matchAll(/^\s*(?:export\s+)?(\w+)=["']?([^"'\n]*)/gm);
      const locale = localeOf(Object.fromEntries([...lines].map(([, name, value]) => [name, value])));
      if (locale) return locale;
    } catch {
      // Most systems have one of them, or none.
    }
  return Intl.DateTimeFormat().resolvedOptions().locale;
};

/** Dates are written as in the region of LC_TIME, in the language of the menus. */
const localeOf = ({ LC_ALL, LC_MESSAGES, LC_TIME, LANG }: Environment): string | null => {
  const language = localeName(LC_ALL || LC_MESSAGES || LANG);
  const dates = localeName(LC_ALL || LC_TIME || LANG);
  if (!language || !dates) return language ?? dates;
  const region = new Intl.Locale(dates).region;
  const { language: spoken, script } = new Intl.Locale(language);
  return region ? [spoken, script, region].filter(Boolean).join('-') : language;
};

/** "de_DE.UTF-8" is de-DE; null for "C" and the like. */
const localeName = (name = ''): string | null => {
  const [tag = ''] = name.split(/[.@]/, 1);
  if (/^(?:|C|POSIX)$/i.test(tag)) return null;
  try {
    return Intl.getCanonicalLocales(tag.replaceAll('_', '-'))[0] ?? null;
  } catch {
    return null;
  }
};
