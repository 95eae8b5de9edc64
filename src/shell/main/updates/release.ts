import { verify } from 'node:crypto';

// The list of releases is a file that anyone may serve: what counts is the maker's signature.

/** One archive of `npm run package`. */
export interface Release {
  readonly version: string;
  /** For which computers: as in "linux-x64". */
  readonly system: string;
  /** The archive's address, as seen from the list's. */
  readonly file: string;
  /** In hexadecimal digits. */
  readonly sha512: string;
  /** Of `signedText`, in base64. */
  readonly signature: string;
}

export const ownSystem = `${process.platform}-${process.arch}`;

/** `scripts/release.mjs` signs the same. */
const signedText = ({ version, system, sha512 }: Omit<Release, 'file' | 'signature'>): Buffer =>
  Buffer.from(`Tavrel ${version} ${system} ${sha512}`);

/** The newest release for this computer that the key's owner has signed. */
export const newestRelease = (list: unknown, key: string): Release | null => {
  if (!Array.isArray(list)) throw new Error('The list of versions can not be read.');
  const signed = list.filter(isRelease).filter((release) => {
    if (release.system !== ownSystem) return false;
    const fits = verify(null, signedText(release), key, Buffer.from(release.signature, 'base64'));
    if (!fits) console.error(`updates: the signature of version ${release.version} does not fit`);
    return fits;
  });
  return signed.sort((a, b) => compareVersions(b.version, a.version))[0] ?? null;
};

const isRelease = (value: unknown): value is Release => {
  const { version, system, file, sha512, signature } = (value ?? {}) as Record<string, unknown>;
  return (
    [system, file, sha512, signature].every((text) => typeof text === 'string') &&
    typeof version === 'string' &&
    isVersion(version)
  );
};

/** It names the release's folder, too. */
export const isVersion = (text: string): boolean => /^\d+(\.\d+)*$/.test(text);

/** Above 0 when the first is newer. */
export const compareVersions = (a: string, b: string): number => {
  const [left, right] = [a, b].map((version) => version.split('.').map(Number));
  for (let i = 0; i < Math.max(left!.length, right!.length); i++) {
    const difference = (left![i] ?? 0) - (right![i] ?? 0);
    if (difference !== 0) return difference;
  }
  return 0;
};
