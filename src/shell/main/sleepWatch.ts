const interval = 5000;

/** Runs the callback after the computer has slept: the clock has then moved on much further than the timer. */
export const onWake = (callback: () => void): void => {
  let last = Date.now();
  setInterval(() => {
    const now = Date.now();
    if (now - last > 4 * interval) callback();
    last = now;
  }, interval).unref();
};
