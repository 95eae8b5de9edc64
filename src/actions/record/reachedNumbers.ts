import type { Values } from '../../lib/values';
import type { CanvasHistory, CanvasRecord } from '../../model/records';
import { mergeVariables } from '../variables/variableValues';

// A printed number can't be undone. Steps to which undo may return keep the numbers of their time, so what has been
// printed since is kept beside them.

const reached = new WeakMap<CanvasRecord, Values>();

const numbersOf = (step: CanvasRecord): Values => ({
  ...Object.fromEntries(step.variables.map(({ name, value }) => [name, value])),
  ...reached.get(step),
});

/** Moves the counters on in all steps that hold the same numbers; where the user had set others, they stay. */
export const noteReachedNumbers = (
  { past, marker, future, present }: CanvasHistory,
  values: Values,
): void => {
  const before = numbersOf(present);
  for (const step of new Set([...past, marker, ...future])) {
    const numbers = numbersOf(step);
    const moved = Object.entries(values).filter(([name]) => String(numbers[name]) === String(before[name]));
    if (moved.length > 0) reached.set(step, { ...reached.get(step), ...Object.fromEntries(moved) });
  }
};

/** The record of a step that was returned to, with the numbers that its next label prints. */
export const withReachedNumbers = (record: CanvasRecord, { marker }: CanvasHistory): CanvasRecord => {
  const numbers = reached.get(marker);
  return numbers ? mergeVariables(record, numbers) : record;
};
