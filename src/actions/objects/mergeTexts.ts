import type { FabricObject } from 'fabric';
import { ELEMENT_TEXT } from '../../model/constants';
import type { CanvasObjectRecord } from '../../model/records';
import type { AppThunk } from '../../model/store';
import { CanvasManager } from '../../render/CanvasManager';
import { getUserCanvas } from '../../render/canvases';
import { fullScale } from '../../render/text/pointSize';
import { updateObjectConfig } from './properties';

interface PlacedText {
  readonly record: CanvasObjectRecord;
  readonly object: FabricObject | undefined;
}

/** Makes one text of the selected ones, in the order in which they are read. */
export const mergeSelected = (): AppThunk<Promise<boolean>> => async (dispatch, getState) => {
  const manager = CanvasManager.getUserInstance();
  const canvas = getUserCanvas();
  await manager.built();
  const selected = getState().canvasRecord.present.objects.filter((object) => object.selected);
  if (selected.length < 2 || selected.some(({ type }) => type !== ELEMENT_TEXT)) {
    console.warn('mergeSelected unsupported');
    return false;
  }
  const texts = inReadingOrder(
    selected.map((record) => ({ record, object: canvas.getObjectByUUID(record.id) })),
  );
  const [first, ...others] = texts;

  // Positions inside a selection are relative to it.
  canvas.discardActiveObject();
  if (first.object) {
    const widest = Math.max(...texts.map(({ object }) => (object ? widthOnLabel(object) : 0)));
    first.object.set({ staticWidth: widest / fullScale(first.object) });
    canvas.setActiveObject(first.object);
  }

  const removed = new Set(others.map(({ record }) => record.id));
  return dispatch(
    updateObjectConfig(first.record.id, { text: mergedText(texts) }, (record) => {
      canvas.remove(...canvas.getObjects().filter(({ uuid }) => removed.has(uuid)));
      return manager.updateCanvasRecordObjects(record, (objects) =>
        objects.filter(({ id }) => !removed.has(id)),
      );
    }),
  );
};

/** The width to which a text was set, in dots. One that was never set to any has just its own. */
const widthOnLabel = (text: FabricObject): number =>
  text.staticWidth ? text.staticWidth * fullScale(text) : text.width * text.scaleX;

const inReadingOrder = (texts: readonly PlacedText[]): PlacedText[] =>
  [...texts].sort(({ object: a }, { object: b }) => (a && b ? a.top - b.top || a.left - b.left : 0));

/** Texts at the same height go on in the line; others begin a new one. */
const mergedText = (texts: readonly PlacedText[]): string => {
  const placed = texts.filter(({ object }) => object);
  return placed
    .map(({ record, object }, i) => {
      const separator = i === 0 ? '' : object!.top === placed[i - 1].object!.top ? ' ' : '\n';
      return separator + (record.config.text ?? '');
    })
    .join('');
};
