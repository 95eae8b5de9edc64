import type { TestWindow } from './tavrel';

/** Lets a window know of a scale and what lies on it, as the main process does. */
export const weigh = (window: TestWindow, kilograms: number): Promise<void> =>
  window.evaluate((value) => {
    const scale = { id: 's1', name: 'Counter 2', unit: 'kg', format: 'ASCII', raw: `ST,+${value} kg` };
    const payload = [{ ...scale, value, state: 'SCALE_STATE_STABLE' }];
    dispatchEvent(new CustomEvent('shell', { detail: JSON.stringify({ message: 'scaleList', payload }) }));
  }, kilograms);
