import { spawn } from 'node:child_process';

const windowsScript =
  'Add-Type -AssemblyName System.Windows.Forms; [System.Windows.Forms.MessageBox]::Show($env:TAVREL_MESSAGE, "Tavrel")';
const macScript = 'display alert "Tavrel" message (system attribute "TAVREL_MESSAGE") as critical';

/** Programs that can show a text without any window of ours. The text is never part of a script. */
const commandsFor = (message: string): readonly (readonly string[])[] => {
  if (process.platform === 'win32') return [['powershell.exe', '-NoProfile', '-Command', windowsScript]];
  if (process.platform === 'darwin') return [['osascript', '-e', macScript]];
  return [
    ['zenity', '--error', '--no-markup', '--title=Tavrel', `--text=${message}`],
    ['kdialog', '--title', 'Tavrel', '--error', message],
    ['xmessage', '-center', message.replace(/(.{1,70})(\s|$)/g, '$1\n')],
  ];
};

/** Tells the user why no window appears; resolves when that was read, or when nothing here can tell it. */
export const showSystemMessage = async (message: string): Promise<void> => {
  for (const [command, ...args] of commandsFor(message)) {
    const shown = await new Promise<boolean>((resolve) => {
      const env = { ...process.env, TAVREL_MESSAGE: message };
      const child = spawn(command, args, { stdio: 'ignore', env });
      child.once('error', () => resolve(false));
      child.once('exit', () => resolve(true));
    });
    if (shown) return;
  }
};
