import type { FabricObject } from 'fabric';
import type { CanvasObjectRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { getUserCanvas } from '../../render/canvases';
import { kindOf } from '../../render/kinds/kinds';
import { updateCanvasRecord } from '../record/canvasRecord';
import { asOneStep } from '../undo';
import { setDrawing } from '../window/drawing';

export interface AddObjectRequest {
  /** A new one without it. An object of that id that is there already stays the only one. */
  readonly id?: string;
  readonly type: string;
  /** A text, a picture as a data URI, or a barcode's `BarcodeContent`. */
  readonly payload?: unknown;
  /** It is selected unless they say otherwise. */
  readonly options?: { readonly select: boolean };
}

/**
 * Puts a new object onto the label, as one step. Resolves with its record, or with null when the label has an object
 * of that id; rejects when its picture can't be loaded or its barcode can't be drawn.
 */
export const requestAdd =
  ({ id, type, payload, options }: AddObjectRequest): AppThunk<Promise<CanvasObjectRecord | null>> =>
  async (dispatch, getState) => {
    const uuid = id || crypto.randomUUID();
    await dispatch(setDrawing(false));
    await CanvasManager.getUserInstance().built();
    const canvas = getUserCanvas();
    endTyping();
    if (canvas.getObjectByUUID(uuid)) {
      console.warn(`requestAdd: the label has an object ${uuid}`);
      return null;
    }
    const { make } = kindOf(type);
    if (!make) throw new Error(`requestAdd unknown type: ${type}`);
    const made = await make({ uuid, type, canvas, state: getState(), imageKind: type }, payload);
    const object = canvas.getObjectByUUID(uuid)!;
    const sizes = kindOf(type).measure?.(made.config, object, false)?.sizes;
    const record = { ...made, config: { ...made.config, ...sizes } };
    await dispatch(asOneStep(dispatchObjectRecordAddition(record, object, options?.select)));
    return record;
  };

/** What is typed into the text that is selected until now is stored before the new one is. */
const endTyping = () => getUserCanvas().discardActiveObject();

/** Stores the record of a new object with those that are there by now. */
const dispatchObjectRecordAddition =
  (record: CanvasObjectRecord, object: FabricObject, select = true): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const manager = CanvasManager.getUserInstance();
    await manager.built();
    // The canvas may have been built anew while its picture was loading.
    if (!getUserCanvas().getObjectByUUID(record.id)) getUserCanvas().add(object);
    endTyping();
    const { present } = getState().canvasRecord;
    await dispatch(updateCanvasRecord(manager.pushObjectRecordOnCanvas(present, record, { select })));
  };
