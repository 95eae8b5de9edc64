import { useState } from 'react';

interface History<Value> {
  readonly states: readonly Value[];
  readonly index: number;
}

/** A value with all that it has been since it was first shown. */
export const useUndoableState = <Value>(initial: Value) => {
  const [{ states, index }, setHistory] = useState<History<Value>>({ states: [initial], index: 0 });
  const lastIndex = states.length - 1;
  const at = (position: number) => {
    setHistory((history) => ({ ...history, index: position }));
    return states[position]!;
  };
  return {
    state: states[index]!,
    index,
    lastIndex,
    setState: (value: Value) =>
      setHistory((history) =>
        value === history.states[history.index]
          ? history
          : { states: [...history.states.slice(0, history.index + 1), value], index: history.index + 1 },
      ),
    resetState: (value: Value) => setHistory({ states: [value], index: 0 }),
    /** Gives the value of so many steps before. */
    undo: (steps = 1) => at(Math.max(0, index - (steps || 1))),
    redo: (steps = 1) => at(Math.min(lastIndex, index + (steps || 1))),
  };
};
