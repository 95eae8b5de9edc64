import { updateCanvasRecord } from '../../actions/record/canvasRecord';
import type { Store } from '../../model/store';
import { BarcodeHandler } from '../../render/barcodes/BarcodeHandler';
import { CanvasManager } from '../../render/CanvasManager';
import { getCanvas } from '../../render/canvases';
import { CANVAS_ID_ANIMATION } from '../../render/fabricSetup';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { connectGestures } from '../gestures/gestures';
import { connectKeys } from '../keys/keys';
import { connectPrintedView } from './connectPrintedView';

/** Ties the canvases, which are in the page by now, to the window's state. Returns how to undo that. */
export const connectCanvas = (store: Store): (() => void) => {
  const { dispatch, getState } = store;
  const labelView = LabelSizeShapeHandler.getInstance();

  const barcodes = BarcodeHandler.getInstance();
  barcodes.getCanvasRecord = () => getState().canvasRecord.present;
  barcodes.updateCanvasRecord = (record) => dispatch(updateCanvasRecord(record, 'minor'));

  labelView.labelDiv.addEventListener('pointermove', (event) => {
    if (getState().labelConfig.rulerEnabled) labelView.onMouseMove(event);
  });
  labelView.labelDiv.addEventListener('pointerleave', () => labelView.onMouseLeave());

  // A canvas that shows nothing would still be laid over the others in every frame.
  const animation = getCanvas(CANVAS_ID_ANIMATION);
  const showAnimation = () => {
    animation.getElement().hidden = animation.isEmpty();
  };
  animation.on({ 'object:added': showAnimation, 'object:removed': showAnimation });
  showAnimation();

  connectGestures(store);
  const disconnectKeys = connectKeys(store);
  const disconnectPrintedView = connectPrintedView(store);

  const placeLabel = () => {
    if (labelView.lockedBy) {
      console.log(`LabelCanvas updateLocations: ignoring reposition due to lockedBy ${labelView.lockedBy}`);
      return;
    }
    const { ui, labelConfig } = getState();
    labelView.resizeView(labelConfig);
    labelView.setBgObjectVisiblity(ui, labelConfig);
  };
  const observer = new ResizeObserver(placeLabel);
  // The frame around it: the desk's own inner size changes with its scroll bars. In dots of the screen, because the
  // window may be moved to another one.
  observer.observe(labelView.labelDiv.parentElement!, { box: 'device-pixel-content-box' });
  placeLabel();

  return () => {
    disconnectKeys();
    disconnectPrintedView();
    observer.disconnect();
    barcodes.getCanvasRecord = null;
    barcodes.updateCanvasRecord = null;
    LabelSizeShapeHandler.destroyInstance();
    CanvasManager.destroyInstances();
  };
};
