// Takes the pictures of docs/guide.md from the real program, built and started with designs of its own.
import { copyFileSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { register } from 'tsx/esm/api';
import { ensureBuild } from './build.mjs';
import { root } from './ensure.mjs';

register();
await ensureBuild();
/**
 * Imported only now, as a static import would load before `register` lets Node read TypeScript.
 */
const { Tavrel } = await import('../e2e/tavrel.ts');

const pictures = join(root, 'docs/guide');
mkdirSync(pictures, { recursive: true });
const folder = mkdtempSync(join(tmpdir(), 'tavrel-guide-'));
/**
 * The program gets a copy in the temporary folder, so whatever it saves there leaves the examples
 * as they are.
 */
const copied = (name) => {
  copyFileSync(join(root, 'examples', `${name}.tqc`), join(folder, `${name}.tqc`));
  return join(folder, `${name}.tqc`);
};

const app = new Tavrel({});
await app.started;

/** A window as it looks on a laptop, once nothing in it moves any more. */
const keep = async (window, name) => {
  // Fixed measures make each picture 1120 by 700 pixels, whatever the screen of the computer that
  // takes it.
  await window.send('Emulation.setDeviceMetricsOverride', {
    width: 1120,
    height: 700,
    deviceScaleFactor: 1,
    mobile: false,
  });
  await window.standsStill();
  await new Promise((resolve) => setTimeout(resolve, 700));
  const { data } = await window.send('Page.captureScreenshot');
  writeFileSync(join(pictures, `${name}.png`), Buffer.from(data, 'base64'));
};

/**
 * Drops the design on the Home window, then waits for the window of that design with the given
 * tab. `keep` can take its picture from there.
 */
const open = async (name, tab) => {
  const home = await app.home();
  await home.drop('Tavrel', [copied(name)]);
  return app.design(name, tab);
};

try {
  const home = await app.home();
  await home.click('New Label');
  const label = await app.design('', 'Design');
  await label.click('[aria-label=Design] > :nth-child(1)');
  await label.see('[aria-label=Font]');
  // Together with the next line this writes "Plum jam".
  await label.press('P');
  await label.type('lum jam');
  await keep(label, 'first-label');

  await keep(await open('Deli label', 'Data'), 'variables');
  await keep(await open('Product label', 'Design'), 'texts');
  await keep(await open('Spice jars', 'Data'), 'rows');
  const sheet = await open('Address label', 'Print');
  await sheet.click('Many Labels');
  await keep(sheet, 'sheets');
  await keep(await open('Shipping label', 'Print'), 'printing');
  await keep(home, 'home');
} finally {
  // The program ends before its folder goes, as it may still have designs open from there.
  await app.stop();
  rmSync(folder, { recursive: true, force: true });
}
