import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Values } from '../../lib/values';
import type { Bounds } from '../types';
import { NEW_SIZE, newWindowPlace } from './windowPlace';

/**
 * What the browser's own window shows until it is used. Until a window has a title, the browser names it by the
 * address of the first one, which therefore reads like a name.
 */
export const EMPTY_PAGE = 'data://Tavrel?,';

/** Gives the empty page a title and the colour of Home, also when it is only about to load. */
export const dressEmptyPage = `if (location.protocol === 'data:') {
  const dress = () => {
    document.title = 'Tavrel';
    document.documentElement?.style.setProperty('background', '#f0f2f5');
  };
  dress();
  document.addEventListener('DOMContentLoaded', dress);
}`;

/** Under this name the browser keeps where such windows stand. */
const NAME = 'Tavrel_';

/** Has the browser open its first window in its place, where nothing else would need to move it. */
export const placeFirstWindow = (profile: string, wished?: Bounds | null): void => {
  const folder = join(profile, 'Default');
  const file = join(folder, 'Preferences');
  const preferences = readPreferences(file);
  if (!preferences) return;
  const places: Values = preferences.browser?.app_window_placement ?? {};
  const { x, y, width, height } = wished ?? newWindowPlace(NEW_SIZE, lastArea(places[NAME]), []);
  const place = { left: x, top: y, right: x + width, bottom: y + height, maximized: false };
  const browser = { ...preferences.browser, app_window_placement: { ...places, [NAME]: place } };
  mkdirSync(folder, { recursive: true });
  writeFileSync(file, JSON.stringify({ ...preferences, browser }));
};

/** Null when the browser's own file can't be read: it is left alone then. */
const readPreferences = (file: string): Values | null => {
  let text: string;
  try {
    text = readFileSync(file, 'utf8');
  } catch {
    return {};
  }
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
};

/** Of the display that the last window stood on. */
const lastArea = (place: Values = {}): Bounds => {
  const { work_area_left: x = 0, work_area_top: y = 0 } = place;
  const { work_area_right: right = 1280, work_area_bottom: bottom = 800 } = place;
  return { x, y, width: right - x, height: bottom - y };
};
