/*
 * Checks how colour keys, also those with variables, turn into colours, and what a change of the
 * design's colours does to an object's config.
 */
import { expect, test } from 'vitest';
import { AppStateRecord, CanvasRecord, VariableRecord } from '../model/records';
import {
  convertKeyToColor,
  convertKeyToColorWithState,
  HIDDEN_COLOR,
  INK_COLOR,
  LABEL_COLOR,
  recoloredConfig,
} from './colors';

/**
 * Neither is plain black or white, so a result shows that it was taken from the design.
 */
const colors = { ink: '#111111', fill: '#eeeeee' };

// An empty key gives the ink, but a missing one no paint. CMYK out of range merely loses its
// blanks.
test.each<[unknown, string | null]>([
  [INK_COLOR, '#111111'],
  [LABEL_COLOR, '#eeeeee'],
  [HIDDEN_COLOR, null],
  ['', '#111111'],
  [undefined, null],
  ['# FF 00 aa', '#FF00aa'],
  ['C0 M0 Y0 K100', '#000000'],
  ['CMYK(0, 0, 0, 50)', '#808080'],
  ['C101 M0 Y0 K0', 'C101M0Y0K0'],
  ['coral', 'coral'],
  ['B8860B', '#B8860B'],
])('the key %j gives %j', (key, color) => {
  expect(convertKeyToColor(key, colors)).toBe(color);
});

test('a key with a variable has the colour of its value, and the ink without one', () => {
  // B is given no value and GONE is not in the list; both end up as the ink.
  const variables = [VariableRecord({ name: 'A', value: 'c0m100y100k0' }), VariableRecord({ name: 'B' })];
  const present = CanvasRecord({ ...colors, variables, variablesCached: variables });
  const state = AppStateRecord({ canvasRecord: { past: [], present, future: [], marker: present } });
  expect(['{A}', '{B}', '{GONE}'].map((key) => convertKeyToColorWithState(key, state))).toEqual([
    '#ff0000',
    '#111111',
    '#111111',
  ]);
});

// The first two configs have a colour without a key, which is derived: "#000000" counts as ink,
// "#ff0000" as label. In the last, the keys wait for a variable, so nothing changes.
test.each([
  [
    { fill: '#ff0000', stroke: 'none' },
    { fill: '#eeeeee', fillKey: LABEL_COLOR },
  ],
  [
    { fill: null, stroke: '#000000' },
    { stroke: '#111111', strokeKey: INK_COLOR },
  ],
  [{ fill: '#111111', fillKey: INK_COLOR, stroke: '#123456', strokeKey: '#123456' }, null],
  [{ fill: '#00ff00', fillKey: '{A}', stroke: '#00ff00', strokeKey: '{A}' }, null],
])('re-colouring %j changes %j', (config, changes) => {
  expect(recoloredConfig(config, colors)).toEqual(changes);
});
