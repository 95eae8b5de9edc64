import { isFullColor } from '../../model/labelForPrinter';
import type { CanvasHistory, CanvasRecord, LabelConfigRecord } from '../../model/records';

// In how many colours the label prints is no step, but its pictures are drawn so: those of the steps before are drawn
// again when undo returns to them.

const drawnInFullColor = new WeakMap<CanvasRecord, boolean>();

/** Keeps with all steps how they are drawn, once the label changes from `before` to `after`. */
export const noteColors = (
  { past, marker, future }: CanvasHistory,
  before: LabelConfigRecord,
  after: LabelConfigRecord,
): void => {
  if (isFullColor(before) === isFullColor(after)) return;
  for (const step of [...past, marker, ...future])
    if (!drawnInFullColor.has(step)) drawnInFullColor.set(step, isFullColor(before));
};

export const isDrawnOtherwise = (step: CanvasRecord, label: LabelConfigRecord): boolean =>
  (drawnInFullColor.get(step) ?? isFullColor(label)) !== isFullColor(label);
