import type { FabricObject } from 'fabric';
import {
  ELEMENT_BARCODE,
  ELEMENT_DRAW,
  ELEMENT_IMAGE,
  ELEMENT_IMAGE_CATALOG,
  ELEMENT_IMAGE_DYNAMIC,
  ELEMENT_SHAPE_CIRCLE,
  ELEMENT_SHAPE_LINE,
  ELEMENT_SHAPE_SQUARE,
  ELEMENT_SHAPE_TRIANGLE,
  ELEMENT_TEXT,
} from '../../model/constants';
import { barcode } from './barcode';
import type { KindOnCanvas } from './kind';
import { cataloguePicture, loadedPicture, picture } from './picture';
import { line, shape } from './shape';
import { text } from './text';

const kinds: Readonly<Record<string, KindOnCanvas>> = {
  [ELEMENT_TEXT]: text,
  [ELEMENT_BARCODE]: barcode,
  [ELEMENT_IMAGE]: picture,
  [ELEMENT_IMAGE_DYNAMIC]: loadedPicture,
  [ELEMENT_IMAGE_CATALOG]: cataloguePicture,
  [ELEMENT_SHAPE_CIRCLE]: shape,
  [ELEMENT_SHAPE_LINE]: line,
  [ELEMENT_SHAPE_SQUARE]: shape,
  [ELEMENT_SHAPE_TRIANGLE]: shape,
  [ELEMENT_DRAW]: shape,
};

/** What isn't a picture tells by the canvas library's type. */
const onCanvas: Readonly<Record<string, KindOnCanvas>> = {
  line,
  textbox: text,
  'i-text': text,
  'curved-text': text,
};

/** How objects of a record's type are drawn. One that this version doesn't know stands as the canvas holds it. */
export const kindOf = (type: string): KindOnCanvas => kinds[type] ?? shape;

/** The same for an object of which only the canvas is asked. */
export const kindOnCanvas = ({ type, imageKind }: Pick<FabricObject, 'type' | 'imageKind'>): KindOnCanvas => {
  if (type === 'image') return kindOf(imageKind ?? ELEMENT_IMAGE);
  return onCanvas[type] ?? shape;
};
