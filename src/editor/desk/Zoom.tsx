/*
 * Shows three buttons that zoom the label, with the present percentage in a tooltip. The canvas
 * holds the real zoom and the component keeps a copy for display, which labelView.didZoom
 * refreshes whatever caused the change. Only the buttons go through change, which also writes the
 * zoom into the canvas record.
 */
import { Tooltip } from '@mantine/core';
import { Maximize, ZoomIn, ZoomOut } from 'lucide-react';
import { useEffect, useState } from 'react';
import { updateCanvasRecord } from '../../actions/record/canvasRecord';
import type { LabelConfigRecord } from '../../model/records';
import { getUserCanvas } from '../../render/canvases';
import { LabelSizeShapeHandler } from '../../render/label/LabelSizeShapeHandler';
import { useAppStore } from '../../widgets/appStore';
import { CornerButton } from './CornerButton';
import styles from './LabelPane.module.css';

/** Zooms the label. Its buttons also store the zoom with the design; keys, wheel and opening only show here. */
export const Zoom = () => {
  const { dispatch, getState } = useAppStore();
  // Read once, for the first render; later values arrive through didZoom.
  const [zoom, setZoom] = useState(() => getUserCanvas().getZoom());
  const labelView = LabelSizeShapeHandler.getInstance();

  useEffect(() => {
    // There is one slot for this callback, not a list of listeners, so the cleanup has to empty
    // it.
    labelView.didZoom = () => setZoom(getUserCanvas().getZoom());
    return () => {
      labelView.didZoom = undefined;
    };
  }, [labelView]);

  const change = (zoomLabel: (labelConfig: LabelConfigRecord) => void) => {
    // The canvas has to be zoomed first, since the record below takes its zoom from there.
    zoomLabel(getState().labelConfig);
    const { present } = getState().canvasRecord;
    dispatch(updateCanvasRecord({ ...present, zoom: getUserCanvas().getZoom() }, 'unrendered'));
  };

  // A zoom of 1.254 reads as 125%.
  return (
    <Tooltip label={`${Math.round(zoom * 100)}% Zoom`} position="bottom" openDelay={0}>
      <div className={styles.group}>
        <CornerButton
          label="Zoom Out"
          icon={ZoomOut}
          onClick={() => change((config) => labelView.handleZoomOut(config))}
        />
        <CornerButton
          label="Fit Label"
          icon={Maximize}
          onClick={() => change((config) => labelView.handleZoomToggle(config))}
        />
        <CornerButton
          label="Zoom In"
          icon={ZoomIn}
          onClick={() => change((config) => labelView.handleZoomIn(config))}
        />
      </div>
    </Tooltip>
  );
};
