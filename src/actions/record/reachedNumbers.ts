import type { CanvasHistory, CanvasRecord, VariableRecord } from '../../model/records';
import { highestElsewhere, withoutCount } from '../../model/serialNumbers';
import {
  CALC_BEGUN_KEY,
  CALC_COUNTER_KEY,
  CALC_HIGHEST_BEGUN_KEY,
  CALC_HIGHEST_KEY,
  CALC_NEXT_KEY,
} from '../../model/variableKinds';
import { mapVariables } from '../../model/variableUpkeep';
import { type NextNumber, noteOfStep, notesOf, stepsOf } from './stepNotes';

// A printed number can't be undone. Steps to which undo may return keep the numbers of their time, so what has been
// printed since is kept beside them.

/** By counter. */
type NextNumbers = ReadonlyMap<string, NextNumber>;

/** The record with the next numbers of its counters. */
export const withNextNumbers = (record: CanvasRecord, numbers: NextNumbers): CanvasRecord => {
  const moved = (variable: VariableRecord): VariableRecord => {
    const { config } = variable;
    const next = numbers.get(config[CALC_COUNTER_KEY]);
    if (next === undefined) return variable;
    const { value, begun } = next;
    const highest = highestElsewhere({ value, config }, begun);
    const known = {
      [CALC_COUNTER_KEY]: config[CALC_COUNTER_KEY],
      [CALC_NEXT_KEY]: value,
      [CALC_BEGUN_KEY]: begun,
      [CALC_HIGHEST_KEY]: highest?.text,
      [CALC_HIGHEST_BEGUN_KEY]: highest?.begun,
    };
    const kept = Object.entries(known).filter(([, known]) => known);
    return { ...variable, value, config: { ...withoutCount(config), ...Object.fromEntries(kept) } };
  };
  return mapVariables(record, moved);
};

const countersOf = (step: CanvasRecord): Map<string, VariableRecord> =>
  new Map(
    withNextNumbers(step, notesOf(step).nextNumbers ?? new Map())
      .variables.filter(({ config }) => config[CALC_COUNTER_KEY])
      .map((variable) => [variable.config[CALC_COUNTER_KEY], variable]),
  );

/** Moves the counters on in all steps; where the user had typed another number, it stays. */
export const noteReachedNumbers = (history: CanvasHistory, numbers: NextNumbers): void => {
  const before = countersOf(history.present);
  for (const step of stepsOf(history)) {
    const counters = countersOf(step);
    const moved = [...numbers].filter(([counter]) => {
      const { value, config } = counters.get(counter) ?? {};
      return value === before.get(counter)?.value || value === config?.[CALC_NEXT_KEY];
    });
    if (moved.length > 0)
      noteOfStep(step, { nextNumbers: new Map([...(notesOf(step).nextNumbers ?? []), ...moved]) });
  }
};

/** The record of a step that was returned to, with the numbers that its next label prints. */
export const withReachedNumbers = (record: CanvasRecord, { marker }: CanvasHistory): CanvasRecord => {
  const { nextNumbers } = notesOf(marker);
  return nextNumbers ? withNextNumbers(record, nextNumbers) : record;
};
