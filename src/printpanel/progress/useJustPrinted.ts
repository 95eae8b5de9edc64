import { useEffect, useRef, useState } from 'react';
import { useAppStore } from '../../widgets/appStore';
import { jobProgress } from './jobProgress';

const SHOWN_MS = 1000;

/**
 * True for a second once the labels that somebody here has asked for are out, all of them, and nothing has told of them:
 * who doesn't see that they were printed prints them again.
 */
export const useJustPrinted = (isDisplayed: boolean): boolean => {
  const { getState, subscribe } = useAppStore();
  const [isShown, setShown] = useState(false);
  const wasDisplayed = useRef(false);
  if (isDisplayed) wasDisplayed.current = true;
  useEffect(() => {
    let isPrinting = false;
    let { lastAsked } = getState().printQueue;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const follow = () => {
      const { printQueue } = getState();
      const wasPrinting = isPrinting;
      isPrinting = jobProgress(printQueue).isOpen;
      if (isPrinting === wasPrinting) return;
      const isNew = printQueue.lastAsked !== lastAsked;
      lastAsked = printQueue.lastAsked;
      const isOut = !isPrinting && isNew && !lastAsked?.lacksOthers && !wasDisplayed.current;
      wasDisplayed.current = false;
      clearTimeout(timer);
      setShown(isOut);
      if (isOut) timer = setTimeout(() => setShown(false), SHOWN_MS);
    };
    const unsubscribe = subscribe(follow);
    return () => {
      unsubscribe();
      clearTimeout(timer);
    };
  }, [getState, subscribe]);
  return isShown;
};
