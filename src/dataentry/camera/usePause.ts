import { useEffect, useState } from 'react';
import { wait } from '../../lib/promises';
import { onMessage } from '../../messages/window/messages';

/** Cameras need a moment after the computer woke. */
const WAKE_MS = 3000;

/** Whether the picture of a camera stands still: for its user, and while the computer sleeps. */
export const usePause = () => {
  const [isPaused, setPaused] = useState(false);
  useEffect(() => {
    let isAwake = true;
    return onMessage('power', async (state) => {
      isAwake = state === 'resume';
      if (!isAwake) return setPaused(true);
      await wait(WAKE_MS);
      if (isAwake) setPaused(false);
    });
  }, []);
  return [isPaused, setPaused] as const;
};
