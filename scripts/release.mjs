import { createHash, createPrivateKey, sign } from 'node:crypto';
import { readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { root } from './ensure.mjs';

// Signs the archive that `npm run package` has made, and lists it: installed programs take it from there.
//   npm run release private-key.pem [folder of the archive]

const [keyFile, folder = join(root, 'packaged')] = process.argv.slice(2);
if (!keyFile) throw new Error('Name the file of the private key');
const [file, version, platform, processor] =
  readdirSync(folder)
    .map((name) => /^Tavrel-([\d.]+)-(\w+)-(\w+)\.tar\.gz$/.exec(name))
    .find(Boolean) ?? [];
if (!file) throw new Error(`No archive in ${folder}: run "npm run package" first`);
const system = `${platform === 'macos' ? 'darwin' : platform}-${processor}`;
const sha512 = createHash('sha512')
  .update(readFileSync(join(folder, file)))
  .digest('hex');
// What src/shell/main/updates/release.ts verifies.
const text = Buffer.from(`Tavrel ${version} ${system} ${sha512}`);
const signature = sign(null, text, createPrivateKey(readFileSync(keyFile))).toString('base64');
writeFileSync(
  join(folder, 'releases.json'),
  JSON.stringify([{ version, system, file, sha512, signature }], null, 2),
);
console.log(`${join(folder, 'releases.json')}: ${file}`);
