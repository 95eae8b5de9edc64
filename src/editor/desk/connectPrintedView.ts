import { isBusy, isSpooling } from '../../model/busy';
import { COLOR_MODE, UI_TAB_PRINT } from '../../model/constants';
import type { AppStateRecord } from '../../model/records';
import type { Store } from '../../model/store';
import { printedView } from '../../printjobs/printedView';
import { getUserCanvas } from '../../render/canvases';

/** What is typed or chosen quickly one after the other is drawn once. */
const QUIET_MS = 60;

/** While the Print tab is open, the label shows the dots that will print. Returns how to end that. */
export const connectPrintedView = ({ getState, subscribe }: Store): (() => void) => {
  const canvas = getUserCanvas();
  /** What the dots on the canvas were drawn from, or are being drawn from. */
  let seen: readonly unknown[] | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const draw = async () => {
    const state = getState();
    // Its end comes with another state.
    if (isBusy(state) || isSpooling(state)) {
      seen = null;
      return;
    }
    const drawnFrom = seen;
    const printed = await printedView(state).catch((error) => {
      console.warn('The label can not be shown as it prints:', error);
      return null;
    });
    if (seen === drawnFrom) canvas.showPrinted(printed);
  };
  const follow = () => {
    const state = getState();
    if (state.ui.tabIndex !== UI_TAB_PRINT) {
      clearTimeout(timer);
      if (seen) canvas.showPrinted(null);
      seen = null;
      return;
    }
    const looks = lookOf(state);
    if (seen && looks.every((part, index) => part === seen![index])) return;
    seen = looks;
    clearTimeout(timer);
    timer = setTimeout(draw, QUIET_MS);
  };
  const unsubscribe = subscribe(follow);
  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
};

/** All that changes the dots. Copies and the like don't. */
const lookOf = ({ labelConfig, canvasRecord, dataImport, selectedPrinter }: AppStateRecord) => {
  const { printerConfig, ...label } = labelConfig;
  return [
    ...Object.values(label),
    printerConfig[COLOR_MODE],
    canvasRecord.present,
    dataImport.selectedRow,
    selectedPrinter?.id,
    selectedPrinter?.dpi,
  ];
};
