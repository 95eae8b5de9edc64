/*
 * Shows two panes and keeps the side pane's width in state, in pixels. Pointer and arrow keys both
 * go through resize, which holds the limits; the result reaches the stylesheet as --wanted-width.
 */
import {
  type CSSProperties,
  type KeyboardEvent,
  type PointerEvent,
  type ReactNode,
  useRef,
  useState,
} from 'react';
import styles from './SplitView.module.css';

const LEAST_WIDTH = 330;
const KEY_STEP = 20;

/** Two panes with an edge that can be dragged. The main one takes what room the window gains. */
export const SplitView = ({ main, side }: { main: ReactNode; side: ReactNode }) => {
  const frame = useRef<HTMLDivElement>(null);
  const [sideWidth, setSideWidth] = useState(LEAST_WIDTH);

  const resize = (width: number) => {
    // A frame of 1000 allows 330 to 670. One of 500 would give 170, so the outer maximum keeps the
    // upper limit at 330, never below the lower one.
    const most = Math.max(frame.current!.clientWidth - LEAST_WIDTH, LEAST_WIDTH);
    setSideWidth(Math.min(Math.max(Math.round(width), LEAST_WIDTH), most));
  };
  const onPointerMove = (event: PointerEvent<HTMLDivElement>) => {
    // Moves count only after a press has captured the pointer. The width is the distance from the
    // pointer to the frame's right edge: 1200 - 800 = 400.
    if (event.currentTarget.hasPointerCapture(event.pointerId))
      resize(frame.current!.getBoundingClientRect().right - event.clientX);
  };
  const onKeyDown = ({ key }: KeyboardEvent) => {
    if (key === 'ArrowLeft') resize(sideWidth + KEY_STEP);
    if (key === 'ArrowRight') resize(sideWidth - KEY_STEP);
  };

  return (
    <div ref={frame} className={styles.frame}>
      <div className={styles.main}>{main}</div>
      {/* biome-ignore lint/a11y/useSemanticElements: an hr can't be focused and dragged */}
      <div
        className={styles.edge}
        role="separator"
        aria-orientation="vertical"
        aria-label="Width of the sidebar"
        aria-valuenow={sideWidth}
        tabIndex={0}
        onPointerDown={(event) => event.currentTarget.setPointerCapture(event.pointerId)}
        onPointerMove={onPointerMove}
        onKeyDown={onKeyDown}
      />
      <div className={styles.side} style={{ '--wanted-width': `${sideWidth}px` } as CSSProperties}>
        {side}
      </div>
    </div>
  );
};
