import { execFile } from 'node:child_process';
import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { replaceFile } from './replaceFile';

const PREFIX = 'protected:';
const NAME = 'Tavrel';

/** Keeps one key for the user of this computer. An empty text when it has none yet. */
interface KeyStore {
  read(): Promise<string>;
  write(key: string): Promise<void>;
}

/**
 * Encrypts small secrets with a key that the system guards for this user. Where it offers nothing of the kind, they
 * stay as they are, in files that only the user can read.
 */
export class ProtectedTexts {
  private key?: Promise<Buffer | null>;

  /** `keyFile`: where Windows keeps what only its user can decrypt. */
  constructor(private readonly keyFile: string) {}

  async protect(text: string): Promise<string> {
    const key = await this.loadKey();
    if (!key || text.startsWith(PREFIX)) return text;
    const nonce = randomBytes(12);
    const cipher = createCipheriv('aes-256-gcm', key, nonce);
    const encrypted = Buffer.concat([cipher.update(text), cipher.final()]);
    return PREFIX + Buffer.concat([nonce, cipher.getAuthTag(), encrypted]).toString('base64');
  }

  /** What can't be decrypted now stays protected: the system may give the key at the next start. */
  async reveal(text: string): Promise<string> {
    if (!text.startsWith(PREFIX)) return text;
    const key = await this.loadKey();
    if (!key) return text;
    const data = Buffer.from(text.slice(PREFIX.length), 'base64');
    try {
      const decipher = createDecipheriv('aes-256-gcm', key, data.subarray(0, 12));
      decipher.setAuthTag(data.subarray(12, 28));
      return Buffer.concat([decipher.update(data.subarray(28)), decipher.final()]).toString();
    } catch {
      console.error('protected storage: a secret was encrypted with another key');
      return text;
    }
  }

  private loadKey(): Promise<Buffer | null> {
    this.key ??= keyOf(keyStores[process.platform]?.(this.keyFile)).catch((error: Error) => {
      console.warn(`protected storage: ${error.message}`);
      return null;
    });
    return this.key;
  }
}

const keyOf = async (store?: KeyStore): Promise<Buffer | null> => {
  if (!store) return null;
  const known = await store.read();
  if (known) return Buffer.from(known, 'hex');
  const key = randomBytes(32);
  await store.write(key.toString('hex'));
  return key;
};

// Keys pass through pipes: others can read what stands on a command line.

const keyStores: Readonly<Partial<Record<NodeJS.Platform, (keyFile: string) => KeyStore>>> = {
  darwin: () => ({
    read: () => ask('security', ['find-generic-password', '-s', NAME, '-a', NAME, '-w'], { noneCode: 44 }),
    write: async (key) => {
      await ask('security', ['-i'], { input: `add-generic-password -s ${NAME} -a ${NAME} -w ${key}\n` });
    },
  }),
  linux: () => ({
    read: () => ask('secret-tool', ['lookup', 'application', NAME], { noneCode: 1 }),
    write: async (key) => {
      await ask('secret-tool', ['store', `--label=${NAME}`, 'application', NAME], { input: key });
    },
  }),
  win32: (keyFile) => ({
    read: async () => (existsSync(keyFile) ? powerShell(DECRYPT, readFileSync(keyFile, 'utf8')) : ''),
    write: async (key) => replaceFile(keyFile, await powerShell(ENCRYPT, key)),
  }),
};

const ENCRYPT =
  'ConvertTo-SecureString ([Console]::In.ReadLine()) -AsPlainText -Force | ConvertFrom-SecureString';
const DECRYPT =
  '(New-Object PSCredential "key", (ConvertTo-SecureString ([Console]::In.ReadLine()))).GetNetworkCredential().Password';

const powerShell = (script: string, input: string): Promise<string> =>
  ask('powershell.exe', ['-NoProfile', '-NonInteractive', '-Command', script], { input: `${input}\n` });

interface Question {
  readonly input?: string;
  /** How the program ends, without a word, when it knows no key. */
  readonly noneCode?: number;
}

/** The failure's own text would hold the command. */
const ask = (program: string, args: readonly string[], { input, noneCode }: Question): Promise<string> =>
  new Promise((done, failed) => {
    const child = execFile(program, args, { timeout: 30_000, windowsHide: true }, (error, stdout, stderr) => {
      if (!error) return done(stdout.trim());
      const isNone = error.code === noneCode && (process.platform === 'darwin' || !stderr.trim());
      if (isNone) done('');
      else failed(new Error(`${program} gives no key (${error.code})`));
    });
    child.stdin?.on('error', () => {});
    child.stdin?.end(input);
  });
