// Loaded into the program before its own code: a folder on the network that hangs for as long as a file "hangs" lies beside it.

import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';

const folder = process.env.HANGING_FOLDER;
const hangs = (path) => String(path).startsWith(folder) && fs.existsSync(join(dirname(folder), 'hangs'));

for (const name of ['stat', 'realpath', 'readdir']) {
  const call = fs.promises[name];
  fs.promises[name] = async (path, ...options) => {
    while (hangs(path)) await wait(100);
    return call(path, ...options);
  };
}
syncBuiltinESMExports();
