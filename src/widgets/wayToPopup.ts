// A popup stands apart from its trigger, and the pointer may cross other things on its way there.

/** How long the pointer may rest on its way to something that it can click, and to a mere text. */
const REST_MS = 1500;
const SHORT_REST_MS = 300;

/** In pixels: within less, a hand has no direction. */
const STRIDE = 16;

interface Point {
  readonly clientX: number;
  readonly clientY: number;
}

let isUnderWayUntil = 0;

/** How long a popup keeps others from opening, as the pointer may still be on its way to it. */
export const wayLeftMs = (): number => Math.max(0, isUnderWayUntil - performance.now());

/** Follows the pointer from within the trigger towards the popup, and tells once it goes elsewhere. Returns what ends that. */
export const followToPopup = (popup: Element, from: Point, to: Point, onAstray: () => void): (() => void) => {
  const restMs = popup.querySelector('a, button, input, textarea') ? REST_MS : SHORT_REST_MS;
  let last = from;
  let timer: ReturnType<typeof setTimeout>;
  const end = () => {
    clearTimeout(timer);
    isUnderWayUntil = 0;
    removeEventListener('pointermove', onMove, true);
  };
  const goAstray = () => {
    end();
    onAstray();
  };
  const onMove = (point: Point) => {
    const stride = Math.hypot(point.clientX - last.clientX, point.clientY - last.clientY);
    if (stride >= STRIDE) {
      const left = distance(popup, point);
      if (left > 0 && distance(popup, last) - left < stride / 2) return goAstray();
      last = point;
    }
    clearTimeout(timer);
    timer = setTimeout(goAstray, restMs);
    isUnderWayUntil = performance.now() + restMs;
  };
  // Before anything that the pointer crosses hears of it.
  addEventListener('pointermove', onMove, true);
  onMove(to);
  return end;
};

const distance = (popup: Element, { clientX, clientY }: Point): number => {
  const { left, right, top, bottom } = popup.getBoundingClientRect();
  return Math.hypot(
    Math.max(left - clientX, 0, clientX - right),
    Math.max(top - clientY, 0, clientY - bottom),
  );
};
