// Who this program is. Both sides know their system: Node by its name, a page by its browser's.

import * as maker from '../../maker.json';
import { version as VERSION } from '../../package.json';

const BUILD_NUMBER = '500001524';

export const SUPPORT_EMAIL: string = maker.support;
export const WEBSITE_URL: string = maker.website;
/** Of the maker, who may have other programs. */
export const MAKER_URL: string = maker.maker;
/** Of the list of releases; empty where nobody gives out any. */
export const UPDATE_ADDRESS: string = maker.updates;
/** With it the maker signs releases. */
export const UPDATE_KEY: string = maker.updateKey;

/** A development build shows more; a development run of any build is told by the platform. */
export const dev = false;

export const getAppName = (): string => 'Tavrel';
export const getVersionDevSafe = (): string => VERSION;
export const getBuildNumber = (): string => BUILD_NUMBER;
/** This build is given out by no store. */
export const isStoreBuild = (): boolean => false;

const platforms: Readonly<Record<string, string>> = {
  win32: 'Win',
  Win32: 'Win',
  darwin: 'Mac',
  MacIntel: 'Mac',
  linux: 'Linux',
};

export const getPlatform = (system = systemName()): string => {
  const known = platforms[system] ?? (system.startsWith('Linux') ? 'Linux' : undefined);
  if (!known) console.warn(`getPlatform: unknown platform ${system}`);
  return known ?? system;
};

/** Version and platform, as in 4.14.2-Win. */
export const getVersionPlatform = (): string => `${VERSION}-${getPlatform()}`;
export const getVersionReadable = getVersionPlatform;

/** How the program names itself to the servers that it downloads from. */
export const getUserAgent = (): string => `${getAppName()}/${VERSION} (${getPlatform()})`;

const systemName = (): string => {
  const { process, navigator } = globalThis as {
    process?: { platform?: string };
    navigator?: { platform?: string };
  };
  return process?.platform ?? navigator?.platform ?? '';
};
