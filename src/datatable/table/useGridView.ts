import { type RefObject, useLayoutEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import type { View } from './gridLayout';

/** What can be seen of a table: it follows the table's scrolling and its size. */
export const useGridView = (grid: RefObject<HTMLElement | null>): View => {
  const [view, setView] = useState<View>({ top: 0, left: 0, width: 0, height: 0 });
  useLayoutEffect(() => {
    const element = grid.current!;
    const look = () => {
      const { scrollTop: top, scrollLeft: left, clientWidth: width, clientHeight: height } = element;
      setView((view) => {
        const isSame =
          view.top === top && view.left === left && view.width === width && view.height === height;
        return isSame ? view : { top, left, width, height };
      });
    };
    look();
    const resized = new ResizeObserver(look);
    resized.observe(element);
    // Before the next picture: rows that come into view are never missing.
    const onScroll = () => flushSync(look);
    element.addEventListener('scroll', onScroll, { passive: true });
    return () => {
      resized.disconnect();
      element.removeEventListener('scroll', onScroll);
    };
  }, [grid]);
  return view;
};
