/*
 * Builds the example designs in turn and passes each result to the main process, then reports
 * 'done' with null, or with the error text if a step failed.
 */
import { callMain } from '../../src/desktop/window/channel';
import { startDesktopPage } from '../../src/desktop/window/start';
import type { FontMapRecord } from '../../src/model/records';
import { BrowserFontManager } from '../../src/render/fonts/BrowserFontManager';
import { addressLabel } from './addressLabel';
import { badge } from './badge';
import { deliLabel } from './deliLabel';
import { hello } from './hello';
import { productLabel } from './productLabel';
import { shippingLabel } from './shippingLabel';
import { spiceJars } from './spiceJars';

const examples = [hello, addressLabel, shippingLabel, productLabel, spiceJars, badge, deliLabel];

const buildAll = async () => {
  // The Designer constructor reads these fonts, so they must be set before the first build.
  BrowserFontManager.getInstance().fonts = (await callMain('fonts', null)) as FontMapRecord;
  // One at a time, because the designs share one store and one canvas.
  for (const build of examples) await callMain('example', await build());
};

startDesktopPage();
buildAll().then(
  () => callMain('done', null),
  (error) => callMain('done', `${error?.stack ?? error}`),
);
