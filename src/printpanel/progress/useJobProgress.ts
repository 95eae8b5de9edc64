import { useEffect, useState } from 'react';
import { useAppStore } from '../../widgets/appStore';
import { type JobProgress, jobProgress } from './jobProgress';

/** Numbers that change with every label need not show at once: drawing them takes longer than many labels do. */
const REDRAW_MS = 100;

/** The progress of the window's printing. Opening, closing, errors and the last label show immediately. */
export const useJobProgress = (): JobProgress => {
  const { getState, subscribe } = useAppStore();
  const [shown, setShown] = useState(() => jobProgress(getState().printQueue));
  useEffect(() => {
    let last = jobProgress(getState().printQueue);
    let timer: ReturnType<typeof setTimeout> | undefined;
    const show = () => {
      clearTimeout(timer);
      timer = undefined;
      last = jobProgress(getState().printQueue);
      setShown(last);
    };
    const follow = () => {
      const next = jobProgress(getState().printQueue);
      const isUrgent = (['isOpen', 'error', 'isSpooling', 'waitReason'] as const).some(
        (field) => next[field] !== last[field],
      );
      if (isUrgent || (next.waiting === 0 && last.waiting > 0)) show();
      else if (next.waiting !== last.waiting) timer ??= setTimeout(show, REDRAW_MS);
    };
    setShown(last);
    const unsubscribe = subscribe(follow);
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  }, [getState, subscribe]);
  return shown;
};
