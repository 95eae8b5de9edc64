import { combineReducers, configureStore, type Reducer, type ThunkDispatch } from '@reduxjs/toolkit';
import type { AppStateRecord } from './records';
import type { AppAction, FormAction } from './store/actions';
import { freeze } from './store/freeze';
import { slices } from './store/slices';

export * from './store/actions';

export type Dispatch = ThunkDispatch<AppStateRecord, undefined, AppAction | FormAction>;
export type GetState = () => AppStateRecord;
/** A deferred action: what it returns goes back to the dispatcher. */
export type AppThunk<Result = void> = (dispatch: Dispatch, getState: GetState) => Result;

export interface StoreOptions {
  /** State of the screens' forms. */
  readonly form?: Reducer<AppStateRecord['form']>;
  /** Freezes every new state, so that code which changes one in place fails where it does. */
  readonly frozen?: boolean;
}

export interface Store {
  readonly dispatch: Dispatch;
  readonly getState: GetState;
  /** The listener runs after every dispatch; returns how to stop that. */
  readonly subscribe: (listener: () => void) => () => void;
}

/** Builds a window's state; called once, at the window's entry. */
export const getStore = ({ form = (state = {}) => state, frozen = false }: StoreOptions = {}): Store => {
  const reducer = combineReducers({ ...slices, form });
  return configureStore({
    reducer: frozen ? frozenReducer(reducer) : reducer,
    // The toolkit's own checks walk the whole state, imported rows and pictures included, at every dispatch.
    middleware: (standard) => standard({ serializableCheck: false, immutableCheck: false }),
    devTools: false,
  });
};

const frozenReducer =
  <State>(reducer: Reducer<State>): Reducer<State> =>
  (state, action) => {
    const next = reducer(state, action);
    freeze(next);
    return next;
  };
