import type { FabricObject, Point, TOriginX, TOriginY, Transform } from 'fabric';
import type { Values } from '../../lib/values';
import type { AppStateRecord, CanvasObjectRecord } from '../../model/records';
import type { ObjectEdit } from '../changes/ObjectEdit';
import type { Substitution } from '../substitution';
import type { LabelContext } from './newObject';

/** What the row that shows means for one object. */
export interface ShownRow {
  readonly record: CanvasObjectRecord;
  /** Null for an object without variables. */
  readonly substitution: Substitution | null;
  readonly state: AppStateRecord;
  /** Off for a label to print: faults are not stored then. */
  readonly updateErrorState: boolean;
}

/** Applies a changed setting, and says true when the object needs no drawing after that. */
export type SettingRule = (edit: ObjectEdit) => unknown;

export interface Measured {
  readonly sizes: Values;
  /** Sizes that only fill gaps are stored when something else is. */
  readonly isChanged: boolean;
}

/** A handle of an object on its way to another place. */
export interface HandleDrag {
  readonly transform: Transform;
  /** Where the handle goes, on the label. */
  readonly point: Point;
  /** Nothing is rounded. */
  readonly isFree: boolean;
  /** Does what the canvas library does, and says whether the object has changed. */
  readonly scale: () => boolean;
}

/**
 * Every question about a kind of object on the canvas. A kind leaves out what nothing has to be done for, as with
 * shapes, which the canvas library draws by itself.
 */
export interface KindOnCanvas {
  /** Puts a new object onto the label and gives its record. `content`: its text or picture, or the barcode's. */
  make?(context: LabelContext, content: unknown): CanvasObjectRecord | Promise<CanvasObjectRecord>;
  /** Puts the row's values onto the object. */
  show?(object: FabricObject, row: ShownRow): void | Promise<void>;
  /** Draws the object with these settings, and gives back those to keep. */
  draw?(object: FabricObject, config: Values): Promise<Values>;
  /** Draws it after a changed setting. */
  drawAfterChange?(edit: ObjectEdit): void | Promise<void>;
  /** Loads its picture or lays out its text again, by the record as it is. */
  refresh?(object: FabricObject, record: CanvasObjectRecord, state: AppStateRecord): unknown;
  /** Whether it shows a file that another program has replaced since. */
  isOutdated?(object: FabricObject, config: Values): Promise<boolean>;
  /** The sizes that the canvas has worked out. `isAsked`: for this object, not for all. */
  measure?(config: Values, object: FabricObject, isAsked: boolean): Measured | null;
  /** The settings for `ratio` times as many dots an inch; null when it can't be drawn with so few. */
  atResolution?(config: Values, ratio: number): Values | null;
  /** What a change of a setting does here and for no other kind. */
  readonly settings?: Readonly<Record<string, SettingRule>>;
  /**
   * Whether the user who points there means it: a place around its middle, in its own units, which may be off by
   * `reach`. Otherwise wherever something of it is drawn.
   */
  isAt?(object: FabricObject, place: Point, reach: number): boolean;
  /** Sizes the object by a dragged handle and says whether it has changed; otherwise its scale changes. */
  dragHandle?(drag: HandleDrag): boolean;
  /** Shows what guides it while the button is held on it. */
  hold?(object: FabricObject, isHeld: boolean): void;
  /** Draws it anew at the size that the user has given it. */
  sized?(object: FabricObject, config: Values): Promise<unknown>;
  /** Whether its corners keep width and height in proportion: always, unless Shift is held, or only then. */
  proportions?(config: Values): 'always' | 'mostly' | 'rarely';
  /** The point of it that stands on the grid; otherwise its top left corner. */
  snapAnchor?(object: FabricObject): readonly [TOriginX, TOriginY];
  /** Where it can be taken when it is selected alone; otherwise wherever its locks allow. */
  readonly handles?: 'ends' | 'corners' | 'all';
}
