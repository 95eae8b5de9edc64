import { type FabricObject, IText, StaticCanvas, type TBBox, util } from 'fabric';
import { readClipboardPicture, writeClipboardText } from '../../desktop/window/clipboard';
import { toJson } from '../../lib/orderedJson';
import { request } from '../../messages/window/messages';
import { ELEMENT_BARCODE } from '../../model/constants';
import { canvasRecordFromJSON } from '../../model/designFile';
import type { CanvasObjectRecord, CanvasRecord, LabelConfigRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { getUserCanvas } from '../../render/canvases';
import { requestAddPayloadForImagePath, requestAddPayloadForImageUri } from '../../render/images/addRequests';
import { pixelAlignImageObject } from '../../render/images/pixelAlignment';
import { calculateLabelDimensions } from '../../render/labelDimensions';
import { redrawAtResolution } from '../../render/resolution';
import { reviveObjects } from '../../render/reviveObjects';
import { withNotes } from '../document/notes';
import { updateCanvasRecord } from '../record/canvasRecord';
import { bringVariables, variablesOf } from '../variables/broughtVariables';
import { requestAdd } from './add';
import { deleteSelected } from './deleteSelected';
import { measuredObjects } from './dynamicSizes';

// Copied objects lie with the main process, so that every window can paste them. The system's clipboard holds a
// copied text for other programs, and nothing otherwise: a picture or a file that it holds was copied later.

/** How far a pasted object lies from the copied one, to the right and down. */
const PASTE_OFFSET = 10;

/** A paste right after a copy waits for it. */
let copying: Promise<unknown> = Promise.resolve();

/** The record that was copied last in this window. */
let copiedHere = '';

const share = (record: string): Promise<void> => {
  copiedHere = record;
  return request('storeSharedClipboard', record);
};

const selectedObjects = (): AppThunk<{ record: string; text: string } | null> => (_dispatch, getState) => {
  const manager = CanvasManager.getUserInstance();
  const selected = new Set(manager.getCanvasSelectedUUIDs());
  if (selected.size === 0) return null;
  const { canvasRecord, labelConfig } = getState();
  const objects = canvasRecord.present.objects
    .filter(({ id }) => selected.has(id))
    .map((object) => ({ ...object, selected: false, highlighted: false, editing: false }));
  const canvas = manager.snapshot();
  const fabricRep = {
    ...canvas,
    dpi: labelConfig.dpi,
    objects: canvas.objects.filter(({ uuid }: { uuid: string }) => selected.has(uuid)),
  };
  const variables = variablesOf(objects, canvasRecord.present.variables);
  const [only, ...others] = manager.getCanvasSelectedObjects();
  const text = only instanceof IText && others.length === 0 ? only.text : '';
  return { record: toJson({ objects, fabricRep, variables }), text };
};

/** Copies what is selected; false when nothing is. */
export const copySelected = (): AppThunk<boolean> => (dispatch) => {
  const copied = dispatch(selectedObjects());
  if (!copied) return false;
  const written = writeClipboardText(copied.text).catch((error) =>
    console.warn('copy: the system clipboard stays:', error),
  );
  copying = Promise.all([share(copied.record), written]);
  return true;
};

/** Whether the system's clipboard has this text of the objects that were copied last, in whatever window. */
export const isOfCopiedObject = async (text: string): Promise<boolean> => {
  await copying;
  const copied = await request('readSharedClipboard');
  return copied !== null && JSON.parse(copied).fabricRep.objects[0]?.text === text;
};

export const cutSelected = (): AppThunk<Promise<void>> => async (dispatch) => {
  if (dispatch(copySelected())) await dispatch(deleteSelected());
};

/** The system's clipboard stays as it is. */
export const duplicateSelected = (): AppThunk<Promise<void>> => async (dispatch) => {
  const selected = dispatch(selectedObjects());
  if (!selected) return;
  copiedHere = selected.record;
  await dispatch(pasteObjects(selected.record));
};

/** Pastes a file or a picture of another program, or the objects that were copied last. */
export const paste = (): AppThunk<Promise<void>> => async (dispatch) => {
  await copying;
  const [path] = await request('clipboardFilePaths');
  if (path) {
    await dispatch(requestAdd(await requestAddPayloadForImagePath(path)));
    return;
  }
  const picture = await readClipboardPicture().catch((error) => {
    console.warn('paste: the system clipboard can not be read:', error);
    return null;
  });
  if (picture) {
    await dispatch(requestAdd(requestAddPayloadForImageUri(picture)));
    return;
  }
  const copied = await request('readSharedClipboard');
  if (copied) await dispatch(pasteObjects(copied));
};

const pasteObjects =
  (json: string): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const copied = canvasRecordFromJSON(json);
    const objects = await reviveObjects(copied);
    const records = await inTrueSize(objects, copied, getState().labelConfig.dpi);
    const manager = CanvasManager.getUserInstance();
    await manager.built();
    const ids = new Map(copied.objects.map(({ id }) => [id, crypto.randomUUID()]));
    for (const object of objects) object.set({ uuid: ids.get(object.uuid) });
    moveBy(objects, PASTE_OFFSET, PASTE_OFFSET);
    if (json !== copiedHere) bringOntoLabel(objects, getState().labelConfig);
    getUserCanvas().discardActiveObject();
    getUserCanvas().add(...objects);
    const { present } = getState().canvasRecord;
    const brought = bringVariables(present.variables, { ...copied, objects: records }, json === copiedHere);
    const pasted = measuredObjects(
      brought.objects.map((object) => ({ ...object, id: ids.get(object.id)!, selected: true })),
    );
    const record = manager.updateCanvasRecordObjects(present, (others) => [
      ...others.map((object) => ({ ...object, selected: false, highlighted: false })),
      ...pasted,
    ]);
    await dispatch(withNotes(brought.notes, updateCanvasRecord({ ...record, variables: brought.variables })));
    // The next paste lands beside this one.
    const next = dispatch(selectedObjects());
    if (next) copying = share(next.record);
  };

const moveBy = (objects: readonly FabricObject[], x: number, y: number): void => {
  for (const object of objects) {
    object.set({ left: object.left + x, top: object.top + y });
    object.setCoords();
  }
};

/** What was copied from a larger label may all lie beside this one, where nobody sees it: it comes to the middle. */
const bringOntoLabel = (objects: readonly FabricObject[], label: LabelConfigRecord): void => {
  const room = calculateLabelDimensions(label);
  const isSeen = ({ left, top, width, height }: TBBox) =>
    Math.abs(left + width / 2) <= (width + room.width) / 2 &&
    Math.abs(top + height / 2) <= (height + room.height) / 2;
  if (objects.some((object) => isSeen(object.getBoundingRect()))) return;
  const { left, top, width, height } = util.makeBoundingBoxFromPoints(
    objects.flatMap((object) => object.getCoords()),
  );
  // What is longer than the label begins on it.
  const x = left + Math.min(width, room.width) / 2;
  const y = top + Math.min(height, room.height) / 2;
  moveBy(objects, -Math.round(x), -Math.round(y));
};

/**
 * The records of copied objects, which stay as large as they were although this label has other dots. A barcode keeps
 * the dots of its modules: with fewer, it might not be read.
 */
const inTrueSize = async (
  objects: readonly FabricObject[],
  { objects: records, fabricRep }: CanvasRecord,
  dpi: number,
): Promise<readonly CanvasObjectRecord[]> => {
  // A damaged design may say nothing of its dots.
  if (!dpi || !fabricRep.dpi || dpi === fabricRep.dpi) return records;
  const ratio = dpi / fabricRep.dpi;
  const barcodes = new Set(records.filter(({ type }) => type === ELEMENT_BARCODE).map(({ id }) => id));
  for (const object of objects.filter(({ uuid }) => barcodes.has(uuid))) {
    object.set({ left: object.left * ratio, top: object.top * ratio });
    pixelAlignImageObject(object);
  }
  const canvas = new StaticCanvas(undefined, { renderOnAddRemove: false });
  canvas.add(...objects);
  const others = records.filter(({ id }) => !barcodes.has(id));
  const sized = new Map((await redrawAtResolution(canvas, others, ratio)).objects.map((o) => [o.id, o]));
  canvas.remove(...objects);
  void canvas.dispose();
  return records.map((record) => sized.get(record.id) ?? record);
};
