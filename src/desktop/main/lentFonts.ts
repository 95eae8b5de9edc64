import { execFile } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { fontFolders, holdsFont } from './fontFolders';

/** The fonts that come with the application, beside its programs. */
const OWN = join(import.meta.dirname, '../fonts');

/** Those for scripts that many a Linux has no font for, by the language that tells. */
const FOR_SCRIPTS = { ko: 'NotoSansKR', ja: 'NotoSansJP', 'zh-cn': 'NotoSansSC' };

/**
 * On Linux the browser dies of its first text where no font is installed, as on some servers. There it is lent those of
 * the application, and elsewhere those whose letters it would draw as boxes; all other fonts stay as they are.
 */
export const lentFonts = async (dataDir: string): Promise<NodeJS.ProcessEnv> => {
  if (process.platform !== 'linux' || process.env.FONTCONFIG_FILE) return {};
  const folders = fontFolders().some(holdsFont) ? await missingScripts() : [OWN];
  if (folders.length === 0) return {};
  const file = join(dataDir, 'fonts.conf');
  mkdirSync(dataDir, { recursive: true });
  writeFileSync(
    file,
    `<?xml version="1.0"?>
<!DOCTYPE fontconfig SYSTEM "fonts.dtd">
<fontconfig>
<include ignore_missing="yes">/etc/fonts/fonts.conf</include>
${folders.map((folder) => `<dir>${folder.replaceAll('&', '&amp;').replaceAll('<', '&lt;')}</dir>`).join('\n')}
<cachedir prefix="xdg">fontconfig</cachedir>
</fontconfig>
`,
  );
  return { FONTCONFIG_FILE: file };
};

const missingScripts = async (): Promise<string[]> => {
  try {
    const { stdout } = await promisify(execFile)('fc-list', [':', 'lang'], {
      timeout: 2000,
      maxBuffer: 2 ** 26,
    });
    const languages = new Set(stdout.split(/[^\w-]+/));
    const missing = Object.entries(FOR_SCRIPTS).filter(([language]) => !languages.has(language));
    return missing.map(([, font]) => join(OWN, 'google', font));
  } catch (error) {
    console.warn('lentFonts: the installed fonts are not known:', error);
    return [];
  }
};
