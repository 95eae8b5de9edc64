/*
 * Tests how the newest release is picked from a list and how versions are compared. Real key pairs
 * sign the entries, so the signature check itself runs.
 */
import { generateKeyPairSync, sign } from 'node:crypto';
import { expect, test } from 'vitest';
import { compareVersions, newestRelease, ownSystem } from './release';

const [own, foreign] = [generateKeyPairSync('ed25519'), generateKeyPairSync('ed25519')];
const key = own.publicKey.export({ type: 'spki', format: 'pem' }) as string;

const release = (version: string, { system = ownSystem, by = own } = {}) => {
  // Has to match the text that `newestRelease` verifies, character for character.
  const text = Buffer.from(`Tavrel ${version} ${system} 00ff`);
  const signature = sign(null, text, by.privateKey).toString('base64');
  return { version, system, file: 'archive', sha512: '00ff', signature };
};

test('the newest release is one for this system that the maker has signed', () => {
  const list = [
    release('4.9'),
    release('4.10.1'),
    release('5', { by: foreign }),
    { ...release('4.10.1'), version: '6' },
    { ...release('4.11'), sha512: 'ff00' },
    release('7', { system: 'other-x64' }),
    release('../../8'),
    null,
  ];
  // Only 4.9 and 4.10.1 pass, and 10 beats 9 as a number. The others fail by key, altered version
  // or hash, system, or a version that isn't digits and dots.
  expect(newestRelease(list, key)?.version).toBe('4.10.1');
  expect(newestRelease([], key)).toBeNull();
  expect(() => newestRelease({ releases: list }, key)).toThrow('can not be read');
});

test.each([
  ['4.14.2', '4.14.2', 0],
  ['4.9', '4.10', -1],
  ['5', '4.99.99', 1],
  ['4.14', '4.14.0', 0],
])('%s against %s', (a, b, sign) => expect(Math.sign(compareVersions(a, b))).toBe(sign));
