import { keepPrintedCounters, moveCounters } from '../actions/variables/printedCounters';
import type { Values } from '../lib/values';
import type { CanvasRecord } from '../model/records';
import type { AppThunk, Store } from '../model/store';
import { KIND_PREFIX_CALC } from '../model/variableKinds';
import { countersAfter, type Place } from './counters';
import { isDrawing } from './drawings';
import { followCancelled } from './queue';

// The design's counters go on behind the last label that a printer got: no number twice, and none missing.

/** What the last print has left in the counters. */
let left: Values = {};

/** The values of the first label that a cancelled print kept back while its further ones were drawn. */
let keptBack: Values | null = null;

const countersOf = (design: CanvasRecord): Values => countersAfter(design, []);

/** Should the program end before the print does, its numbers may be missing, but don't come again. */
export const reserveCounters =
  (design: CanvasRecord, places: readonly Place[]): AppThunk<Promise<void>> =>
  (dispatch) => {
    keptBack = null;
    return dispatch(keepPrintedCounters(countersAfter(design, places)));
  };

/** Stores how far the print has advanced the counters, except where the user has changed one since. */
export const keepCounters =
  (before: CanvasRecord, after: CanvasRecord): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const reached = { ...countersOf(after), ...printedOn(keptBack, after) };
    keptBack = null;
    left = reached;
    const present = countersOf(getState().canvasRecord.present);
    const first = countersOf(before);
    await dispatch(
      setCounters(
        Object.keys(reached).filter((name) => present[name] === first[name]),
        reached,
      ),
    );
  };

/** The numbers of labels that were cancelled go on the next ones. */
export const followCounters = ({ dispatch }: Store): void =>
  followCancelled((unprinted, last) => {
    // Copies may share their number: it stays with those that were printed.
    const first = unprinted.find(({ variables }) => dispatch(hasOtherNumbers(variables, last?.variables)));
    if (first) void dispatch(takeBackCounters(first.variables));
  });

const hasOtherNumbers =
  (variables: Values | null, printed: Values | null = null): AppThunk<boolean> =>
  (_dispatch, getState) => {
    const { present } = getState().canvasRecord;
    const used = printedOn(printed, present);
    return Object.entries(printedOn(variables, present)).every(([name, value]) => value !== used[name]);
  };

const takeBackCounters =
  (variables: Values | null): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    if (isDrawing()) {
      keptBack = variables;
      return;
    }
    const design = getState().canvasRecord.present;
    const present = countersOf(design);
    const unprinted = printedOn(variables, design);
    await dispatch(
      setCounters(
        Object.keys(unprinted).filter((name) => present[name] === left[name]),
        unprinted,
      ),
    );
  };

/** What a label says of the design's counters. */
const printedOn = (variables: Values | null, design: CanvasRecord): Values =>
  Object.fromEntries(
    Object.keys(countersOf(design)).flatMap((name) => {
      const value = variables?.[`${KIND_PREFIX_CALC}:${name}`];
      return value === undefined ? [] : [[name, value]];
    }),
  );

const setCounters =
  (names: readonly string[], values: Values): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const { present } = getState().canvasRecord;
    const known = countersOf(present);
    const changed = names.filter((name) => values[name] !== known[name]);
    if (changed.length > 0)
      await dispatch(moveCounters(Object.fromEntries(changed.map((name) => [name, values[name]]))));
    await dispatch(keepPrintedCounters(countersOf(getState().canvasRecord.present)));
  };
