// Sets Tavrel up on computers without a display; without arguments it says what it can do.
import { ensurePackages } from './ensure.mjs';

ensurePackages();
const { register } = await import('tsx/esm/api');
register();
await import('./settingsCommand.ts');
