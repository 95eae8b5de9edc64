import {
  ELEMENT_BARCODE,
  ELEMENT_DRAW,
  ELEMENT_IMAGE,
  ELEMENT_IMAGE_CATALOG,
  ELEMENT_IMAGE_DYNAMIC,
  ELEMENT_SHAPE_LINE,
  ELEMENT_SHAPE_SQUARE,
  ELEMENT_TEXT,
} from '../model/constants';
import { objectKinds } from '../model/objectKinds';
import { barcodePanel } from './barcode/barcodePanel';
import type { ObjectPanel } from './objectPanel';
import { cataloguePanel, loadedPicturePanel, picturePanel } from './picture/picturePanels';
import { drawingPanel, linePanel, shapePanel, squarePanel } from './shape/shapePanels';
import { textPanel } from './text/textPanel';

/**
 * What each kind of object shows in the list of objects. A new kind is a line here and a folder beside; a shape without
 * settings of its own needs neither.
 */
const objectForms: Readonly<Record<string, ObjectPanel>> = {
  [ELEMENT_TEXT]: textPanel,
  [ELEMENT_BARCODE]: barcodePanel,
  [ELEMENT_IMAGE]: picturePanel,
  [ELEMENT_IMAGE_DYNAMIC]: loadedPicturePanel,
  [ELEMENT_IMAGE_CATALOG]: cataloguePanel,
  [ELEMENT_DRAW]: drawingPanel,
  [ELEMENT_SHAPE_LINE]: linePanel,
  [ELEMENT_SHAPE_SQUARE]: squarePanel,
};

export const panelOf = (type: string): ObjectPanel =>
  objectForms[type] ?? (objectKinds[type]?.isShape ? shapePanel : unknownPanel);

/** An object of a kind that this version doesn't know can still be placed, ordered and removed. */
const unknownPanel: ObjectPanel = { summary: () => '???', forms: [] };
