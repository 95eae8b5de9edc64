import type { ActionOf, ActionType } from './actions';

export type Handlers<Slice> = {
  readonly [T in ActionType]?: (slice: Slice, action: ActionOf<T>) => Slice;
};

/** A slice's reducer from a table of what each action makes of it; other actions leave it as it is. */
export const createReducer =
  <Slice>(initial: Slice, handlers: Handlers<Slice>) =>
  (slice: Slice = initial, action: { readonly type: string }): Slice => {
    if (!Object.hasOwn(handlers, action.type)) return slice;
    const handle = handlers[action.type as ActionType] as (slice: Slice, action: object) => Slice;
    return handle(slice, action);
  };
