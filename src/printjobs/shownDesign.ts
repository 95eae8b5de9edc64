import { config } from 'fabric';
import type { Values } from '../lib/values';
import { appStateWithCanvas } from '../model/designFile';
import type { AppStateRecord } from '../model/records';
import { CanvasManager } from '../render/CanvasManager';
import { isPictureLoading } from '../render/images/pictureLoading';

/** The library rounds what it serialises, which would move objects by parts of a dot. */
const EXACT_DIGITS = 12;

/** The design as the window shows it at this moment. */
export const shownDesign = (state: AppStateRecord): AppStateRecord =>
  appStateWithCanvas(state, { ...state.canvasRecord.present, fabricRep: exactSnapshot() });

const exactSnapshot = (): Values => {
  const { NUM_FRACTION_DIGITS } = config;
  config.configure({ NUM_FRACTION_DIGITS: EXACT_DIGITS });
  try {
    const manager = CanvasManager.getUserInstance();
    const snapshot = manager.snapshot();
    // The label waits for pictures that the screen doesn't show yet.
    const unfinished = new Set(
      manager.canvas
        .getObjects()
        .filter(isPictureLoading)
        .map(({ uuid }) => uuid),
    );
    const objects = snapshot.objects.map((object: Values) =>
      unfinished.has(object.uuid) ? { ...object, renderedText: null } : object,
    );
    return { ...snapshot, objects };
  } finally {
    config.configure({ NUM_FRACTION_DIGITS });
  }
};
