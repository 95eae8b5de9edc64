/*
 * Stacks four canvases on the desk and sets groups of buttons in its corners. The canvases must be
 * in the page before the render code can take hold of them, so they come with the first render,
 * and an effect then connects them to the store. The corners follow in a second render. When the
 * pane goes, the effect's cleanup unties the canvases again.
 */
import { useEffect, useState } from 'react';
import { isLoading } from '../../model/busy';
import {
  CANVAS_ID_ANIMATION,
  CANVAS_ID_BACKGROUND,
  CANVAS_ID_RULER,
  CANVAS_ID_USER,
} from '../../render/fabricSetup';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { Contained } from '../../widgets/Contained';
import { UsbError } from '../../widgets/UsbError';
import { Autosizer } from './Autosizer';
import { BusyIndicator } from './BusyIndicator';
import { connectCanvas } from './connectCanvas';
import { DesignNotes } from './DesignNotes';
import { DocumentButtons } from './DocumentButtons';
import { DropHint } from './DropHint';
import styles from './LabelPane.module.css';
import { Zoom } from './Zoom';

/** The label on its desk, with the groups of buttons in the desk's corners. */
export const LabelPane = () => {
  const store = useAppStore();
  // The corners wait for this, because Zoom reads the user canvas in its very first render and
  // would find it unconnected otherwise.
  const [connected, setConnected] = useState(false);
  // On the desk, false is turned into undefined, so that the data-loading attribute is missing
  // rather than set to "false".
  const loading = useAppState(isLoading);
  useEffect(() => {
    // Effects run after React has put the canvas elements in the page, which connectCanvas relies
    // on.
    const disconnect = connectCanvas(store);
    setConnected(true);
    return disconnect;
  }, [store]);

  return (
    <div className={styles.pane}>
      {/* The canvas library wraps the user canvas, so each canvas has an element of ours around it. */}
      <div id="label" className={styles.desk} data-loading={loading || undefined}>
        <div className={styles.scrolledArea}>
          <div className={styles.stack}>
            <div className={styles.layer}>
              <canvas id={CANVAS_ID_BACKGROUND} />
            </div>
            <div className={styles.layer}>
              <canvas id={CANVAS_ID_ANIMATION} />
            </div>
            <div className={styles.user}>
              <canvas id={CANVAS_ID_USER} />
            </div>
            <div className={styles.layer}>
              <canvas id={CANVAS_ID_RULER} />
            </div>
          </div>
        </div>
      </div>
      <DropHint />
      {connected && (
        <>
          <div id="zoom-menu" className={styles.topLeft}>
            <Zoom />
          </div>
          <div id="bl-menu" className={styles.bottomLeft}>
            <Contained>
              <DocumentButtons />
            </Contained>
          </div>
          <div id="tr-menu" className={styles.topRight}>
            <Contained>
              <Autosizer />
              <UsbError />
              <DesignNotes />
            </Contained>
          </div>
          <div id="br-menu" className={styles.bottomRight}>
            <BusyIndicator />
          </div>
        </>
      )}
    </div>
  );
};
