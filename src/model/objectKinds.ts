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
} from './constants';

/** What the design's record means by an object's type. `render/kinds` knows how each looks on the canvas. */
export interface ObjectKind {
  readonly title: string;
  readonly isPicture?: true;
  /** Offered by the Shape menu, in the order of the table. */
  readonly isShape?: true;
  /** Its colours keep the old name when a variable is renamed. */
  readonly keepsColorReferences?: true;
}

export const objectKinds: Readonly<Record<string, ObjectKind>> = {
  [ELEMENT_TEXT]: { title: 'Text' },
  [ELEMENT_BARCODE]: { title: 'Barcode' },
  [ELEMENT_IMAGE]: { title: 'Image', isPicture: true, keepsColorReferences: true },
  [ELEMENT_IMAGE_DYNAMIC]: { title: 'Dynamic Image', isPicture: true },
  [ELEMENT_IMAGE_CATALOG]: { title: 'Image Catalog', isPicture: true },
  [ELEMENT_SHAPE_LINE]: { title: 'Line', isShape: true },
  [ELEMENT_SHAPE_CIRCLE]: { title: 'Circle', isShape: true },
  [ELEMENT_SHAPE_SQUARE]: { title: 'Square', isShape: true },
  [ELEMENT_SHAPE_TRIANGLE]: { title: 'Triangle', isShape: true },
  [ELEMENT_DRAW]: { title: 'Drawing', keepsColorReferences: true },
};

export const isPicture = (type: string): boolean => objectKinds[type]?.isPicture === true;
