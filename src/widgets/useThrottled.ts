/*
 * Limits how often a callback runs, with one throttle kept in a ref for the component's whole
 * life. `report` leaves its value in `waiting`, and `passOn` hands it over and starts the timer
 * that calls it again. A pass that finds nothing waiting ends the chain.
 */
import { useEffect, useRef } from 'react';

export interface Throttled<Value> {
  /** Passes the first value on at once, then at most one each time span, the newest last. */
  readonly report: (value: Value) => void;
  /** Passes on at once what still waits. */
  readonly finish: () => void;
}

export const useThrottled = <Value>(callback: (value: Value) => void, ms: number): Throttled<Value> => {
  const newest = useRef(callback);
  newest.current = callback;
  const throttled = useRef<Throttled<Value>>(null);
  // Made once, so the `ms` of the first render stays; the callback is looked up anew at each call.
  throttled.current ??= throttle((value: Value) => newest.current(value), ms);
  const { finish } = throttled.current;
  // Unmounting passes on the last value instead of losing it.
  useEffect(() => finish, [finish]);
  return throttled.current;
};

const throttle = <Value>(callback: (value: Value) => void, ms: number): Throttled<Value> => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  // Wrapped, so that a value of null or undefined waits like others.
  let waiting: { readonly value: Value } | null = null;
  const passOn = () => {
    const next = waiting;
    waiting = null;
    // With 100 ms, reports at 0, 30 and 60 pass on the first at 0 and the third at 100.
    timer = next ? setTimeout(passOn, ms) : undefined;
    if (next) callback(next.value);
  };
  return {
    report: (value) => {
      waiting = { value };
      if (timer === undefined) passOn();
    },
    finish: () => {
      clearTimeout(timer);
      timer = undefined;
      if (waiting) callback(waiting.value);
      waiting = null;
    },
  };
};
