/*
 * Checks which handles and locks `selectionRules` gives for single objects and for groups. The
 * rules only read properties, so plain objects take the place of Fabric's and no canvas is needed.
 */
import { expect, test } from 'vitest';
import { ELEMENT_BARCODE, ELEMENT_IMAGE, ELEMENT_IMAGE_DYNAMIC } from '../model/constants';
import { selectionRules } from './selection';

type Selectable = Parameters<typeof selectionRules>[1];

const object = (type: string, changes: Partial<Selectable> = {}): Selectable =>
  ({ type, originX: 'left', originY: 'top', ...changes }) as Selectable;
const centred = { originX: 'center', originY: 'center' } as const;

/**
 * Several objects get a group anchored left and top, so it loses the handles on those sides that
 * depend on the anchor. The names come in the order in which the rules list them, which the
 * expected strings have to follow.
 */
const handlesOf = (...objects: Selectable[]): string => {
  const selection = objects.length === 1 ? objects[0]! : object('activeselection');
  const { handles } = selectionRules(objects, selection);
  return Object.entries(handles)
    .filter(([, isShown]) => isShown)
    .map(([name]) => name)
    .join(' ');
};

// The curved text keeps its side handles in spite of `lockScalingX`, while for the barcode a
// `minScaleLimit` is enough to count as locked.
test.each<[string, Selectable[], string]>([
  ['a line', [object('line')], 'ml mr'],
  ['a text box anchored left and top', [object('textbox')], 'mtr mr br'],
  ['a centred text box', [object('textbox', centred)], 'mtr ml mr tl tr bl br'],
  ['a curved text', [object('curved-text', { ...centred, lockScalingX: true })], 'mtr mt mb ml mr'],
  ['a picture', [object('image', { ...centred, imageKind: ELEMENT_IMAGE })], 'mtr mt mb ml mr tl tr bl br'],
  [
    'a loaded picture',
    [object('image', { ...centred, imageKind: ELEMENT_IMAGE_DYNAMIC })],
    'mtr tl tr bl br',
  ],
  [
    'a barcode',
    [object('image', { ...centred, imageKind: ELEMENT_BARCODE, lockRotation: true, minScaleLimit: 1 })],
    '',
  ],
  ['an object hidden on print', [object('rect', { ...centred, hideOnPrint: true })], ''],
  ['several texts', [object('textbox'), object('i-text')], 'mtr'],
  ['several shapes', [object('rect'), object('circle')], 'mtr mt mb mr br'],
])('%s shows the handles %3$s', (_name, objects, handles) => {
  expect(handlesOf(...objects)).toBe(handles);
});

// The object locks one axis only, yet both come back locked, since the rules hold a single answer
// for scaling.
test('a selection is locked as its objects are, on both axes', () => {
  const { locks } = selectionRules(
    [object('rect', { lockScalingX: true, lockUniScaling: true })],
    object('rect'),
  );
  expect(locks).toMatchObject({ lockScalingX: true, lockScalingY: true, lockUniScaling: true });
});
