import { useSelector, useStore } from 'react-redux';
import type { AppStateRecord, VariableRecord } from '../model/records';
import type { Store } from '../model/store';

/** The window's store, for screens that call actions. */
export const useAppStore = (): Store => useStore() as unknown as Store;

/** A value of the window's state; the screen is drawn again when it changes. */
export const useAppState = <Value>(select: (state: AppStateRecord) => Value): Value =>
  useSelector<AppStateRecord, Value>(select);

/** The design's variables in the user's order. */
export const useVariables = (): readonly VariableRecord[] =>
  useAppState(({ canvasRecord }) => canvasRecord.present.variablesCached);
