import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** The fonts that come with the application, beside its programs. */
const OWN = join(import.meta.dirname, '../fonts');

/**
 * On Linux the browser dies of its first text where no font is installed, as on some servers, and draws boxes where none
 * has the letters. So it may take those of the application after all that are installed.
 */
export const lentFonts = (dataDir: string): NodeJS.ProcessEnv => {
  if (process.platform !== 'linux' || process.env.FONTCONFIG_FILE) return {};
  const file = join(dataDir, 'fonts.conf');
  mkdirSync(dataDir, { recursive: true });
  writeFileSync(
    file,
    `<?xml version="1.0"?>
<!DOCTYPE fontconfig SYSTEM "fonts.dtd">
<fontconfig>
<include ignore_missing="yes">/etc/fonts/fonts.conf</include>
<dir>${OWN.replaceAll('&', '&amp;').replaceAll('<', '&lt;')}</dir>
<cachedir prefix="xdg">fontconfig</cachedir>
</fontconfig>
`,
  );
  return { FONTCONFIG_FILE: file };
};
