interface Follower {
  readonly onMove: (event: PointerEvent) => void;
  readonly onEnd?: () => void;
  /** A key that is let go ends it, too. */
  readonly endsWithKey?: boolean;
}

/** Follows the pointer until its button is released, wherever that happens. Returns how to give up. */
export const followPointer = ({ onMove, onEnd, endsWithKey }: Follower): (() => void) => {
  const ended = new AbortController();
  const options = { signal: ended.signal };
  const giveUp = () => ended.abort();
  const end = () => {
    giveUp();
    onEnd?.();
  };
  addEventListener('pointermove', onMove, options);
  addEventListener('pointerup', end, options);
  addEventListener('pointercancel', giveUp, options);
  if (endsWithKey) addEventListener('keyup', end, options);
  return giveUp;
};
