import { join, resolve } from 'node:path';
import { root } from './ensure.mjs';

/** The maker's addresses that a build gets: the project's own, or those of a release that is only tried. */
const makerFile = resolve(process.env.TAVREL_MAKER ?? join(root, 'maker.json'));

const imported = /\/maker\.json$/;

export const makerInPage = { find: new RegExp(`^.*${imported.source}`), replacement: makerFile };

export const makerInMain = {
  name: 'maker',
  setup: ({ onResolve }) => onResolve({ filter: imported }, () => ({ path: makerFile })),
};
