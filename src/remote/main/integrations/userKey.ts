import { execFile } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';

// One key for the user's secrets. Only the operating system's protected storage gives it back, and only to this user.

/**
 * The key. `file` is where it lies on systems whose storage is a file. A new one may take the place of a key that
 * can't be read only while nothing is encrypted yet.
 */
export const userKey = async (file: string, mayBeNew: boolean): Promise<Buffer> => {
  const vault = await (vaults[process.platform] ?? vaults.linux!)(file);
  const known = await vault.read().catch((error: Error) => {
    if (!mayBeNew) throw new Error(`The key of the stored secrets can't be read: ${error.message}`);
    return '';
  });
  if (known) return Buffer.from(known, 'base64');
  const key = randomBytes(32);
  await vault.write(key.toString('base64'));
  return key;
};

interface Vault {
  read(): Promise<string>;
  write(key: string): Promise<void>;
}

const inFile = (file: string): Vault => ({
  read: () => readFile(file, 'utf8'),
  write: (key) => writeFile(file, key, { mode: 0o600 }),
});

const vaults: Partial<Record<NodeJS.Platform, (file: string) => Promise<Vault>>> = {
  win32: async (file) => ({
    read: async () => dataProtection('Unprotect', await readFile(file, 'utf8')),
    write: async (key) => writeFile(file, await dataProtection('Protect', key)),
  }),
  darwin: async () => ({
    read: () => run('security', ['find-generic-password', '-s', 'Tavrel', '-a', 'secrets', '-w']),
    // By its input, because anyone can read a program's arguments.
    write: async (key) =>
      void (await run('security', ['-i'], `add-generic-password -U -s Tavrel -a secrets -w ${key}\n`)),
  }),
  linux: async (file) => {
    const keyring = ['service', 'tavrel', 'account', 'secrets'];
    const hasKeyring = await run('secret-tool', ['search', ...keyring]).then(
      () => true,
      () => false,
    );
    if (!hasKeyring) return inFile(file);
    return {
      read: () => run('secret-tool', ['lookup', ...keyring]),
      write: async (key) => void (await run('secret-tool', ['store', '--label=Tavrel', ...keyring], key)),
    };
  },
};

/** Windows encrypts for the user who is logged in. */
const dataProtection = (operation: 'Protect' | 'Unprotect', text: string): Promise<string> => {
  const script = `
    Add-Type -AssemblyName System.Security
    $bytes = [Convert]::FromBase64String([Console]::In.ReadToEnd().Trim())
    $result = [Security.Cryptography.ProtectedData]::${operation}($bytes, $null, 'CurrentUser')
    [Convert]::ToBase64String($result)`;
  return run('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', script], text);
};

const run = (command: string, args: readonly string[], input = ''): Promise<string> =>
  new Promise((resolve, reject) => {
    const child = execFile(command, args, { timeout: 10_000 }, (error, output) =>
      error ? reject(error) : resolve(output.trim()),
    );
    child.stdin?.on('error', () => {});
    child.stdin?.end(input);
  });
