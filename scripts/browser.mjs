import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';

const names = ['google-chrome-stable', 'microsoft-edge-stable', 'chromium', 'chromium-browser'];

const inPath = (name) =>
  (process.env.PATH ?? '')
    .split(delimiter)
    .map((folder) => join(folder, name))
    .find((file) => {
      try {
        accessSync(file, constants.X_OK);
        return true;
      } catch {
        return false;
      }
    });

/** The browser that tests and benchmarks drive on this machine; the program itself looks further. */
export const findBrowser = () => process.env.TAVREL_BROWSER || names.map(inPath).find(Boolean) || null;
