import {
  ActiveSelection,
  BaseFabricObject,
  Canvas,
  Circle,
  classRegistry,
  config,
  Ellipse,
  FabricImage,
  FabricObject,
  FabricText,
  Group,
  InteractiveFabricObject,
  IText,
  Line,
  Path,
  Polygon,
  Polyline,
  Rect,
  StaticCanvas,
  Textbox,
  Triangle,
} from 'fabric';
import type { AppStateRecord } from '../model/records';

// The canvas library as this program uses it: the names under which design files hold its objects, our own
// properties on every object, and the settings of the four canvases of a design window.

declare module 'fabric' {
  interface FabricObject {
    /** Id of the object's record. */
    uuid: string;
    imageKind?: string;
    /** The text last put on the object, with its variables replaced. */
    renderedText?: string;
    fillKey?: string | null;
    hideOnPrint?: boolean;
    hiddenUnlessSelected?: boolean;
    lockUniScaling?: boolean;
    minimumScaleTrigger?: number;
    /** Texts: scaled until the longest line fills the box. */
    autoFit?: boolean;
    /** The width that a text keeps while it changes; 0 for none. */
    staticWidth?: number;
    /** The scale that the user chose, above which nothing fits a text; 0 for none. */
    scaleMax?: number;
    /** What whole-pixel alignment last added to a centred object's position. */
    offsetX?: number;
    offsetY?: number;
    /** Why a barcode or picture shows a crossed box. */
    drawFailure?: string;
    /** A barcode or picture that has nothing to show on this label. */
    isLeftOut?: boolean;
    /** The scale at which a barcode's picture shows its modules at their drawn size. */
    defaultScale?: number;
  }
  interface StaticCanvas {
    /** The lowest object with that id. */
    getObjectByUUID(uuid: string): FabricObject | undefined;
  }
}

/** What the makers of new objects are given. */
export interface CreationContext {
  readonly uuid: string;
  readonly canvas: StaticCanvas | Canvas;
  readonly state: AppStateRecord | null;
  readonly imageKind?: string;
}

export const CANVAS_ID_USER = 'canvas-id-user';
export const CANVAS_ID_ANIMATION = 'canvas-id-animation';
export const CANVAS_ID_RULER = 'canvas-id-ruler';
export const CANVAS_ID_BACKGROUND = 'canvas-id-background';
export type CanvasId =
  typeof CANVAS_ID_USER | typeof CANVAS_ID_ANIMATION | typeof CANVAS_ID_RULER | typeof CANVAS_ID_BACKGROUND;

export const DefaultBackgroundColor = 'rgba(255, 255, 255, 0)';

export const OBJECT_BORDER_COLOR_DEFAULT = 'rgba(33, 133, 208, 1)';
export const OBJECT_BORDER_COLOR_HIDDEN = 'rgba(251, 189, 10, 1)';
export const OBJECT_BORDER_COLOR_CONDITIONAL = 'rgba(58, 184, 72, 1)';

/** A canvas with `selection` on is interactive. */
export const CanvasSettings = {
  [CANVAS_ID_USER]: {
    selection: true,
    isDrawingMode: false,
    selectionLineWidth: 2,
    selectionColor: 'rgba(33, 133, 208, 0.1)',
    selectionBorderColor: OBJECT_BORDER_COLOR_DEFAULT,
    backgroundColor: DefaultBackgroundColor,
    preserveObjectStacking: true,
    imageSmoothingEnabled: false,
  },
  [CANVAS_ID_ANIMATION]: { selection: false, backgroundColor: DefaultBackgroundColor },
  [CANVAS_ID_RULER]: { selection: false, backgroundColor: DefaultBackgroundColor },
  [CANVAS_ID_BACKGROUND]: {
    selection: false,
    // The desk around the label is the page's.
    backgroundColor: DefaultBackgroundColor,
  },
} as const;

/** Design files hold these of every object, whoever serialises it. */
export const AlwaysSavedProperties = [
  'uuid',
  'selectable',
  'fontWeight',
  'fontStyle',
  'underline',
  'autoFit',
  'staticWidth',
  'scaleMax',
  'hasControls',
  'hideOnPrint',
  'hiddenUnlessSelected',
  'selected',
  'hoverCursor',
  'moveCursor',
  'arcWidth',
  'arcHeight',
  'imageSmoothing',
  'offsetX',
  'offsetY',
  'imageKind',
  'renderedText',
  'cutsWords',
];

/** Named whenever the canvas is taken into its record, and when objects are copied or swapped. */
export const PropertiesForCloning = [
  'fill',
  'stroke',
  'strokeWidth',
  'strokeDashArray',
  'rx',
  'ry',
  'lockRotation',
  'lockScalingFlip',
  'lockScalingX',
  'lockScalingY',
  'lockSkewingX',
  'lockSkewingY',
  'minScaleLimit',
  'minimumScaleTrigger',
  'lockUniScaling',
  'splitByGrapheme',
  'selectable',
  'isEditing',
  'hasControls',
  'hideOnPrint',
  'hiddenUnlessSelected',
  'selected',
  'arcWidth',
  'arcHeight',
  'imageSmoothing',
  'offsetX',
  'offsetY',
  'imageKind',
];

/** Not the library's `selected`, which tells texts whether the next click begins to edit them. */
export const isSelected = (object: FabricObject): boolean =>
  object.canvas instanceof Canvas && object.canvas.getActiveObjects().includes(object);

/** The type names that design files hold, which are not the library's present ones. */
const storedTypes = {
  text: FabricText,
  'i-text': IText,
  textbox: Textbox,
  image: FabricImage,
  rect: Rect,
  line: Line,
  circle: Circle,
  ellipse: Ellipse,
  triangle: Triangle,
  polygon: Polygon,
  polyline: Polyline,
  path: Path,
  group: Group,
  activeSelection: ActiveSelection,
};

export const patchCanvasLibrary = (): void => {
  config.configure({ textureSize: 4096, NUM_FRACTION_DIGITS: 3 });
  for (const [type, storedClass] of Object.entries(storedTypes)) {
    storedClass.type = type;
    classRegistry.setClass(storedClass, type);
  }
  FabricObject.customProperties = AlwaysSavedProperties;
  // Objects are placed by their top left corner unless they say otherwise.
  BaseFabricObject.ownDefaults.originX = 'left';
  BaseFabricObject.ownDefaults.originY = 'top';
  InteractiveFabricObject.ownDefaults.borderScaleFactor = 1.5;
  // Drawn from a cache, whatever is turned would have ragged edges: the user canvas smooths no pictures.
  BaseFabricObject.ownDefaults.objectCaching = false;
  // An outline keeps its width on the label while its object is scaled.
  BaseFabricObject.ownDefaults.strokeUniform = true;
  StaticCanvas.prototype.getObjectByUUID = function (uuid) {
    return this.getObjects().find((object) => object.uuid === uuid);
  };
  // Only who works with the pointer needs to know where a canvas lies. For each new size of another one, the browser
  // would have to lay out the page.
  Canvas.prototype.calcOffset = StaticCanvas.prototype.calcOffset;
  StaticCanvas.prototype.calcOffset = () => ({ left: 0, top: 0 });
  // The browser's own events copy and cut, when a letter is marked.
  IText.ownDefaults.ctrlKeysMapUp = {};
  // Texts take words that are dragged to them. Files are for the window.
  const { canDrop } = IText.prototype;
  IText.prototype.canDrop = function (event) {
    return !event.dataTransfer?.types.includes('Files') && canDrop.call(this, event);
  };
};

patchCanvasLibrary();
