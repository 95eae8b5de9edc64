import { type Canvas, FabricImage, type FabricObject, IText, util } from 'fabric';
import { isEqual, type Values } from '../lib/values';
import type { AppStateRecord, CanvasObjectRecord, CanvasRecord } from '../model/records';
import { shownContent } from '../variables/valueMap';
import { forgetCanvases, getCanvas, getUserCanvas } from './canvases';
import { CANVAS_ID_BACKGROUND, PropertiesForCloning } from './fabricSetup';
import { BrowserFontManager } from './fonts/BrowserFontManager';
import { adjustCanvasPropertiesForHideOnPrint } from './hideOnPrint';
import { pixelAlignImageObject } from './images/pixelAlignment';
import { LabelSizeShapeHandler } from './label/LabelSizeShapeHandler';
import { alignInBox } from './placement';
import { renderStateToCanvas } from './renderStateToCanvas';
import { reviveObjects } from './reviveObjects';
import { selectObjects } from './selection';

type ObjectRecords = readonly CanvasObjectRecord[];

/** Keeps the user canvas and the window's canvas record in step. */
export class CanvasManager {
  private static instance?: CanvasManager;

  static getUserInstance(): CanvasManager {
    CanvasManager.instance ??= new CanvasManager();
    return CanvasManager.instance;
  }

  /** The next request builds a new manager and new canvases, on the elements that then are in the page. */
  static destroyInstances(): void {
    CanvasManager.instance = undefined;
    forgetCanvases();
  }

  readonly canvas: Canvas = getUserCanvas();
  /** The state id of the canvas record that the canvas shows or is loading. */
  renderedStateUuid?: string;
  private rebuilding: Promise<void> | null = null;
  private applying?: Promise<void>;

  private constructor() {}

  /** Shows the state's canvas record. Builds the objects anew only when the canvas holds those of another state. */
  applyCanvasRecord(state: AppStateRecord): Promise<void> {
    const applying: Promise<void> = this.apply(state, () => this.applying === applying).catch((error) =>
      console.error('CanvasManager applyCanvasRecord', error),
    );
    this.applying = applying;
    return applying;
  }

  /** The record with a snapshot of the canvas and a new state id; `syncUUID`: the canvas shows that state already. */
  bumpCanvasRecordUuid(record: CanvasRecord, syncUUID = true): CanvasRecord {
    const stateUuid = crypto.randomUUID();
    const isLoaded = !this.rebuilding && (this.canvas.size() > 0 || record.objects.length === 0);
    // The objects that are still to come know nothing of this state: it is built after them.
    if (!isLoaded) return { ...record, stateUuid };
    if (syncUUID) this.renderedStateUuid = stateUuid;
    return { ...record, fabricRep: this.snapshot(), stateUuid };
  }

  /** What the canvas holds; an object that is still being dragged stands where it was. */
  snapshot(): Values {
    const { background: _, ...snapshot } = beforeDrag(this.canvas, () =>
      this.canvas.toObject(PropertiesForCloning),
    );
    return { ...snapshot, objects: snapshot.objects.map(atRest) };
  }

  /** Changes the record's objects and the selection with them; the record comes back as it was when none changed. */
  updateCanvasRecordObjects(
    record: CanvasRecord,
    change: (objects: ObjectRecords) => ObjectRecords,
  ): CanvasRecord {
    const objects = change(record.objects);
    const changed = { ...record, objects, fabricRep: withoutRemoved(record, objects) };
    this.updateSelectionForCanvasRecord(changed);
    return isEqual(objects, record.objects) ? record : this.bumpCanvasRecordUuid(changed);
  }

  /** Adds the record of an object that is on the canvas already. */
  pushObjectRecordOnCanvas(
    record: CanvasRecord,
    objectRecord: CanvasObjectRecord,
    { select = false } = {},
  ): CanvasRecord {
    return this.updateCanvasRecordObjects(record, (objects) => [
      ...objects.map((object) => ({ ...object, selected: false })),
      { ...objectRecord, selected: select },
    ]);
  }

  updateSelectionForCanvasRecord({ objects }: CanvasRecord): void {
    const selected = objects.filter((object) => object.selected);
    this.selectObjects(this.findObjects(selected).map(([, object]) => object));
  }

  selectAll(): void {
    this.selectObjects(this.canvas.getObjects());
  }

  selectObjects(objects: readonly FabricObject[]): void {
    selectObjects(this.canvas, objects);
  }

  /** Takes objects hidden on print out of a selection of several. */
  sanitizeSelection(): void {
    const selected = this.getCanvasSelectedObjects();
    if (selected.length > 1) this.selectObjects(selected);
  }

  getCanvasSelectedObjects(): FabricObject[] {
    return this.canvas.getActiveObjects().filter(({ uuid }) => uuid);
  }

  getCanvasSelectedUUIDs(): string[] {
    return this.getCanvasSelectedObjects().map(({ uuid }) => uuid);
  }

  /** Moves an object up or down by so many places, on the canvas and in the record. */
  adjustZ(record: CanvasRecord, id: string, places: number): CanvasRecord {
    const from = record.objects.findIndex((object) => object.id === id);
    const object = this.canvas.getObjectByUUID(id);
    if (places === 0 || from < 0 || !object) return record;
    const to = Math.max(0, Math.min(from + places, record.objects.length - 1));
    this.canvas.moveObjectTo(object, to);
    this.canvas.requestRenderAll();
    const others = record.objects.toSpliced(from, 1);
    return { ...record, objects: others.toSpliced(to, 0, record.objects[from]!) };
  }

  /** Aligns one selected object to the label and several to the box around them. */
  alignSelected(
    alignment: string,
    { labelHeight, labelWidth }: { readonly labelHeight: number; readonly labelWidth: number },
  ): void {
    const selection = this.canvas.getActiveObject();
    const objects = this.getCanvasSelectedObjects();
    if (!selection || objects.length === 0) return;
    const box =
      objects.length === 1
        ? { width: labelWidth, height: labelHeight }
        : { width: selection.width, height: selection.height };
    for (const object of objects) alignInBox(object, alignment, box);
    const areSeveral = objects.length > 1;
    if (areSeveral) this.canvas.discardActiveObject();
    // Between dots, a picture would be blurred.
    for (const object of objects) if (object instanceof FabricImage) pixelAlignImageObject(object);
    if (areSeveral) this.selectObjects(objects);
    this.canvas.requestRenderAll();
  }

  /** Resolves when the canvas holds the objects that it is being built of. */
  async built(): Promise<void> {
    while (this.rebuilding) await this.rebuilding.catch(() => {});
  }

  private async apply(state: AppStateRecord, isNewest: () => boolean): Promise<void> {
    if (state.canvasRecord.present.stateUuid !== this.renderedStateUuid) this.rebuild(state);
    if (this.rebuilding) {
      while (this.rebuilding) await this.rebuilding;
      // Whoever waits for an older state gets the newest one.
      if (!isNewest()) return this.applying;
    }
    await this.applyChanges(state);
  }

  private rebuild(state: AppStateRecord): void {
    const { stateUuid } = state.canvasRecord.present;
    const previous = this.renderedStateUuid;
    this.renderedStateUuid = stateUuid;
    const rebuilding: Promise<void> = this.build(state, () => this.rebuilding === rebuilding)
      .catch((error) => {
        if (this.renderedStateUuid === stateUuid) this.renderedStateUuid = previous;
        throw error;
      })
      .finally(() => {
        if (this.rebuilding === rebuilding) this.rebuilding = null;
      });
    this.rebuilding = rebuilding;
  }

  private async build(state: AppStateRecord, isNewest: () => boolean): Promise<void> {
    const record = state.canvasRecord.present;
    LabelSizeShapeHandler.getInstance().showLabel(state);
    await BrowserFontManager.getInstance().loadFonts(record);
    const objects = await reviveObjects(record);
    if (!isNewest()) return;
    this.canvas.remove(...this.canvas.getObjects());
    this.canvas.add(...objects);
  }

  private async applyChanges(state: AppStateRecord): Promise<void> {
    const record = state.canvasRecord.present;
    this.updateSelectionForCanvasRecord(record);
    for (const [objectRecord, object] of this.findObjects(record.objects)) {
      // Whether it shows depends on the selection.
      if (object.hideOnPrint && object.hiddenUnlessSelected)
        adjustCanvasPropertiesForHideOnPrint(object, true, objectRecord);
      if (!(object instanceof IText)) continue;
      if (object.isEditing && !objectRecord.editing) object.exitEditing();
      BrowserFontManager.getInstance().setElementFontId(object, objectRecord.config.fontId);
    }
    await renderStateToCanvas(await shownContent(state), this.canvas);
  }

  /** The objects of these records, as far as the canvas has them. */
  private findObjects(records: ObjectRecords): [CanvasObjectRecord, FabricObject][] {
    // Of several with one id, the lowest.
    const known = new Map(
      this.canvas
        .getObjects()
        .toReversed()
        .map((object) => [object.uuid, object]),
    );
    return records.flatMap((record): [CanvasObjectRecord, FabricObject][] => {
      const object = known.get(record.id);
      if (object) return [[record, object]];
      console.warn(`object with uuid ${record.id} is null on canvas`);
      return [];
    });
  }
}

/** What is serialised of the record's objects, but for those that are gone. */
const withoutRemoved = ({ objects, fabricRep }: CanvasRecord, left: ObjectRecords): Values => {
  const kept = new Set(left.map(({ id }) => id));
  const removed = new Set(objects.filter(({ id }) => !kept.has(id)).map(({ id }) => id));
  if (removed.size === 0 || !fabricRep.objects) return fabricRep;
  return {
    ...fabricRep,
    objects: fabricRep.objects.filter((object: Values | null) => !removed.has(object?.uuid)),
  };
};

/** A text that is being typed in can't be taken meanwhile. */
const atRest = (object: Values): Values =>
  object.isEditing ? { ...object, isEditing: false, selectable: true, hasControls: true } : object;

const PLACEMENT = ['left', 'top', 'angle', 'scaleX', 'scaleY', 'skewX', 'skewY', 'flipX', 'flipY'] as const;

const beforeDrag = <Result>(canvas: Canvas, look: () => Result): Result => {
  const transform = canvas._currentTransform;
  if (!transform?.actionPerformed) return look();
  const { target, original, width } = transform;
  const placement = (object: Partial<FabricObject>) =>
    Object.fromEntries(PLACEMENT.map((property) => [property, object[property]]));
  const now = { ...placement(target), width: target.width };
  target.set({ ...placement(original), width });
  const result = look();
  target.set(now);
  return result;
};

/** Switches free drawing on or off and darkens the desk around the label meanwhile. */
export const setDrawingModeAnimated = (enabled: boolean): void => {
  const canvas = getUserCanvas();
  if (canvas.isDrawingMode === enabled) return;
  canvas.isDrawingMode = enabled;
  const background = getCanvas(CANVAS_ID_BACKGROUND);
  const dimRect = background.getObjectByUUID('dimRect');
  if (!dimRect) return;
  background.sendObjectToBack(dimRect);
  dimRect.animate(
    { opacity: enabled ? 1 : 0 },
    {
      duration: DRAWING_FADE,
      easing: util.ease.easeInOutQuad,
      onChange: () => background.requestRenderAll(),
    },
  );
};

const DRAWING_FADE = 300;
