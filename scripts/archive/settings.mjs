// Sets Tavrel up on computers without a display: current/node settings.mjs
// (on Windows: node.exe settings.mjs). Without arguments it says what it can do.
import { existsSync } from 'node:fs';

const release = existsSync(new URL('current', import.meta.url)) ? './current' : '.';
await import(`${release}/app/main/settings.js`);
