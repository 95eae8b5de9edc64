/*
 * Builds the command that starts this program and enters it where the platform looks for it: a
 * desktop file and a MIME type on Linux, registry keys on Windows, a small AppleScript application
 * on macOS. On Linux and macOS a written text also serves as the mark of what is registered, and
 * while it is unchanged the tools don't run. Windows gets its keys at each call. A tool that fails
 * makes the whole call fail.
 */
import { execFile } from 'node:child_process';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { folders } from '../../desktop/main/folders';
import { findStartScript } from './updates/installation';

/**
 * Arguments go to the tool as a list and not through a shell, so paths with spaces need no quotes
 * here.
 */
const run = promisify(execFile);

/** Of designs. */
const extensions = ['tqc', 'tqt', 'tqb'];

/** Makes this program the one that opens `tavrel://` links and designs. */
export const registerProgram = async (entry: string): Promise<void> => {
  // An installed program starts by its script, whatever release that is by then.
  const script = findStartScript();
  // Kept as separate parts, because each platform quotes them in its own way before joining them.
  const command = script ? [script] : [process.execPath, entry];
  if (process.platform === 'linux') await registerOnLinux(command, join(dirname(entry), '../page/icon.svg'));
  if (process.platform === 'win32') await registerOnWindows(command);
  if (process.platform === 'darwin') await registerOnMac(command);
};

const registerOnLinux = async (command: readonly string[], icon: string): Promise<void> => {
  // An empty variable counts as unset too. With ?? it would pass, and the files would land in a
  // path relative to the working folder.
  const share = process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share');
  const types = ['x-scheme-handler/tavrel', 'application/x-tavrel-label'];
  const isNew = await writeChanged(
    join(share, 'applications', 'tavrel.desktop'),
    [
      '[Desktop Entry]',
      'Type=Application',
      'Name=Tavrel',
      'Comment=Design and print labels',
      `Exec=${command.map(desktopArgument).join(' ')} %U`,
      `MimeType=${types.join(';')};`,
      `Icon=${icon}`,
      'StartupWMClass=tavrel',
      'Categories=Office;Graphics;',
      '',
    ].join('\n'),
  );
  if (!isNew) return;
  await writeChanged(
    join(share, 'mime', 'packages', 'tavrel.xml'),
    `<?xml version="1.0" encoding="UTF-8"?>
<mime-info xmlns="http://www.freedesktop.org/standards/shared-mime-info">
  <mime-type type="application/x-tavrel-label">
    <comment>Tavrel label</comment>
    ${extensions.map((extension) => `<glob pattern="*.${extension}"/>`).join('\n    ')}
  </mime-type>
</mime-info>
`,
  );
  // Makes the type known from its XML before xdg-mime names the program for it.
  await run('update-mime-database', [join(share, 'mime')]);
  await run('xdg-mime', ['default', 'tavrel.desktop', ...types]);
};

/** Quoted only where that is needed: xdg-open takes quotes for a part of the name. */
const desktopArgument = (text: string): string =>
  (/^[\w./+-]+$/.test(text) ? text : JSON.stringify(text)).replaceAll('%', '%%');

const registerOnWindows = async (command: readonly string[]): Promise<void> => {
  const classes = 'HKCU\\Software\\Classes';
  // With /f an existing value is replaced without a question, which nobody could answer here.
  const set = (key: string, ...args: string[]) =>
    run('reg.exe', ['add', `${classes}\\${key}`, ...args, '/f']);
  // Windows puts the link or path in place of %1. The quotes keep it one argument: "C:\My
  // Labels\a.tqc" would otherwise arrive in two pieces.
  const open = [...command, '%1'].map((part) => `"${part}"`).join(' ');
  await set('tavrel', '/ve', '/d', 'URL:Tavrel');
  // The value stays empty; that it exists tells Windows that the key stands for a kind of link.
  await set('tavrel', '/v', 'URL Protocol', '/d', '');
  await set('Tavrel.Label', '/ve', '/d', 'Tavrel label');
  for (const kind of ['tavrel', 'Tavrel.Label'])
    await set(`${kind}\\shell\\open\\command`, '/ve', '/d', open);
  // The extensions only point to the class, so the command is written once for all of them.
  for (const extension of extensions) await set(`.${extension}`, '/ve', '/d', 'Tavrel.Label');
};

/**
 * macOS tells only applications of links, of files and of a click in the Dock. A small one of its own passes them on:
 * each is a later start of the program.
 */
const registerOnMac = async (command: readonly string[]): Promise<void> => {
  // Quoted for the shell, where it's becomes 'it'\''s'. JSON.stringify below then quotes the whole
  // once more as an AppleScript string.
  const quoted = command.map((part) => `'${part.replaceAll("'", `'\\''`)}'`).join(' ');
  const source = join(folders().userData, 'opener.applescript');
  // The script sends its command to the background with the output thrown away; do shell script
  // would otherwise wait until the program ends.
  const isNew = await writeChanged(
    source,
    `on run
	startTavrel("")
end run
on open location theLink
	startTavrel(" " & quoted form of theLink)
end open location
on open theFiles
	repeat with theFile in theFiles
		startTavrel(" " & quoted form of POSIX path of theFile)
	end repeat
end open
on startTavrel(theArguments)
	do shell script ${JSON.stringify(quoted)} & theArguments & " > /dev/null 2>&1 &"
end startTavrel
`,
  );
  // The same text means that the application was built from it, which is why a failed build below
  // removes the source.
  if (!isNew) return;
  const app = join(homedir(), 'Applications', 'Tavrel.app');
  const set = (key: string, value: unknown) =>
    run('plutil', ['-replace', key, '-json', JSON.stringify(value), join(app, 'Contents', 'Info.plist')]);
  try {
    await mkdir(dirname(app), { recursive: true });
    await run('osacompile', ['-o', app, source]);
    // The keys go into the Info.plist that osacompile has just written, so they can't be set
    // earlier.
    await set('CFBundleURLTypes', [{ CFBundleURLName: 'Tavrel', CFBundleURLSchemes: ['tavrel'] }]);
    await set('CFBundleDocumentTypes', [
      {
        CFBundleTypeName: 'Tavrel label',
        CFBundleTypeRole: 'Editor',
        CFBundleTypeExtensions: extensions,
      },
    ]);
    // Signed after the last change to Info.plist, because a change breaks the signature. The '-'
    // signs without a certificate.
    await run('codesign', ['--force', '--sign', '-', app]);
    await run(LSREGISTER, ['-f', app]);
  } catch (error) {
    // The next start tries again.
    await rm(source, { force: true });
    throw error;
  }
};

/**
 * Lies outside the usual search path, hence the full name.
 */
const LSREGISTER =
  '/System/Library/Frameworks/CoreServices.framework/Frameworks/LaunchServices.framework/Support/lsregister';

/** Answers whether the file had another text before. */
const writeChanged = async (path: string, text: string): Promise<boolean> => {
  // A file that can't be read counts as different, so the first start writes it.
  if ((await readFile(path, 'utf8').catch(() => null)) === text) return false;
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, text);
  return true;
};
