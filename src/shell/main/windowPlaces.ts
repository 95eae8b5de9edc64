import { readFile } from 'node:fs/promises';
import { resolve } from 'node:path';
import { reach } from '../../desktop/main/reach';
import type { Start } from '../../desktop/main/singleInstance';
import type { Bounds } from '../../desktop/types';
import { isDesignFile } from '../../model/designName';
import type { SettingsStore } from './settings';

// A window opens in its place, and not where it would have to be moved from.

export const homePlace = (settings: SettingsStore): Bounds | null =>
  asPlace(settings.settingValue('homeBounds'));

/** Where the design's window stood when the design was saved; null when it may stand anywhere. */
export const designPlace = async (settings: SettingsStore, path: string): Promise<Bounds | null> => {
  if (!settings.settingValue('RESTORE_WINDOW_SIZE')) return null;
  try {
    const text = await reach(path, () => readFile(path, 'utf8'));
    return asPlace(JSON.parse(/"windowBounds":\s*(\{[^{}]*\})/.exec(text)?.[1] ?? 'null'));
  } catch {
    // The window itself says what is wrong with the file.
    return null;
  }
};

/** The first window shows the design that the program was started with, or Home. */
export const firstPlace = async (settings: SettingsStore, { cwd, argv }: Start): Promise<Bounds | null> => {
  const design = argv.find(isDesignFile);
  return design ? designPlace(settings, resolve(cwd, design)) : homePlace(settings);
};

const asPlace = (bounds: Partial<Bounds> | null): Bounds | null => {
  const { x, y, width, height } = bounds ?? {};
  return [x, y, width, height].every(Number.isFinite) ? (bounds as Bounds) : null;
};
