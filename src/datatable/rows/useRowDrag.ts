/*
 * Tracks a drag over table rows from press to release. Pointer moves and a frame loop both feed
 * the same look step, which updates the range held in state. Release reports the range through
 * onEnd, while giving up or unmounting ends the drag without a report.
 */
import { type RefObject, useEffect, useRef, useState } from 'react';
import { followPointer } from '../table/followPointer';
import type { GridHandle } from '../table/gridHandle';

/** Rows from the one that was pressed to the one under the pointer, by their places in the table. */
export interface RowDrag {
  readonly from: number;
  readonly to: number;
}

interface DragRules {
  readonly endsWithKey?: boolean;
  readonly onEnd: (drag: RowDrag) => void;
}

/** Drags over rows. At the table's edge they scroll by. */
export const useRowDrag = (grid: RefObject<GridHandle | null>) => {
  const [drag, setDrag] = useState<RowDrag | null>(null);
  const giveUp = useRef<(() => void) | null>(null);
  useEffect(() => () => giveUp.current?.(), []);

  const start = (from: number, { endsWithKey, onEnd }: DragRules) => {
    // Kept outside state so that onEnd gets the newest row without waiting for a render.
    let to = from;
    let pointer: number | null = null;
    let frame = 0;
    const look = () => {
      // Before the first move there is no pointer position, so a mere press covers one row.
      if (pointer !== null) to = grid.current!.rowAt(pointer);
      // Returning the same object lets React skip the render while the row is unchanged.
      setDrag((drag) => (drag?.from === from && drag.to === to ? drag : { from, to }));
    };
    const scroll = () => {
      frame = requestAnimationFrame(scroll);
      // Scrolling puts another row under a resting pointer, so the row is looked up again.
      if (pointer !== null && grid.current?.scrollAtEdge(pointer)) look();
    };
    const stopFollowing = followPointer({
      endsWithKey,
      onMove: ({ clientY }) => {
        pointer = clientY;
        look();
      },
      onEnd: () => {
        stop();
        onEnd({ from, to });
      },
    });
    const stop = () => {
      stopFollowing();
      cancelAnimationFrame(frame);
      giveUp.current = null;
      setDrag(null);
    };
    giveUp.current = stop;
    look();
    scroll();
  };
  return { drag, start, giveUp: () => giveUp.current?.() };
};

export const isInDrag = (drag: RowDrag | null, index: number): boolean =>
  drag !== null && index >= Math.min(drag.from, drag.to) && index <= Math.max(drag.from, drag.to);
