/*
 * Shows the canvas's zoom and changes it with three buttons. The canvas holds the real value and
 * the component keeps a copy for its tooltip, which the label view's didZoom callback refreshes. A
 * button zooms through the label view first and then writes the result to the canvas record.
 */
import { ActionIcon, Tooltip } from '@mantine/core';
import { Maximize, ZoomIn, ZoomOut } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useStore } from 'react-redux';
import { updateCanvasRecordMinor } from '../../../actions/canvasRecord';
import type { LabelConfigRecord } from '../../../model/records';
import type { Store } from '../../../model/store';
import { getUserCanvas } from '../../../render/canvases';
import { LabelSizeShapeHandler } from '../../../render/label/LabelSizeShapeHandler';
import styles from './LabelPane.module.css';

/** Zooms the label. Its buttons also store the zoom with the design; keys, wheel and opening only show here. */
export const Zoom = () => {
  const { dispatch, getState } = useStore() as unknown as Store;
  const [zoom, setZoom] = useState(() => getUserCanvas().getZoom());

  useEffect(() => {
    const labelView = LabelSizeShapeHandler.getInstance();
    // There is one place for this callback, so one Zoom can listen at a time. The cleanup empties
    // it, or the label view would go on calling into an unmounted component.
    labelView.didZoom = () => setZoom(getUserCanvas().getZoom());
    return () => {
      labelView.didZoom = undefined;
    };
  }, []);

  // Builds a click handler around one way of zooming. The state is read at the click, so the
  // label's present size is used and not that of the last drawing.
  const change = (zoomLabel: (labelConfig: LabelConfigRecord) => void) => () => {
    const { labelConfig, canvasRecord } = getState();
    zoomLabel(labelConfig);
    // The zoom is read from the canvas after zoomLabel has run, since the handler decides the new
    // value. The rest of the record is kept as it was.
    void dispatch(updateCanvasRecordMinor({ ...canvasRecord.present, zoom: getUserCanvas().getZoom() }));
  };
  const labelView = LabelSizeShapeHandler.getInstance();

  // The zoom is a factor, so 0.666 is shown as 67%.
  return (
    <Tooltip label={`${Math.round(zoom * 100)}% Zoom`} position="bottom" openDelay={0}>
      <div className={styles.group}>
        <ActionIcon aria-label="Zoom Out" onClick={change((config) => labelView.handleZoomOut(config))}>
          <ZoomOut size={18} strokeWidth={1.75} />
        </ActionIcon>
        <ActionIcon aria-label="Fit Label" onClick={change((config) => labelView.handleZoomToggle(config))}>
          <Maximize size={18} strokeWidth={1.75} />
        </ActionIcon>
        <ActionIcon aria-label="Zoom In" onClick={change((config) => labelView.handleZoomIn(config))}>
          <ZoomIn size={18} strokeWidth={1.75} />
        </ActionIcon>
      </div>
    </Tooltip>
  );
};
