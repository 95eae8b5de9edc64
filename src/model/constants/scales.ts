/**
 * Names the states that a scale can report and gives each a caption and a colour for display. Both
 * lookups read the one table below, and a state that it lacks is shown just as the unknown one:
 * 'Unknown' in red.
 */
export const SCALE_STATE_DISCOVERED = 'SCALE_STATE_DISCOVERED';
export const SCALE_STATE_UNKNOWN = 'SCALE_STATE_UNKNOWN';
export const SCALE_STATE_STABLE = 'SCALE_STATE_STABLE';
export const SCALE_STATE_ZERO = 'SCALE_STATE_ZERO';
export const SCALE_STATE_MOVING = 'SCALE_STATE_MOVING';
export const SCALE_STATE_UNDER_CAPACITY = 'SCALE_STATE_UNDER_CAPACITY';
export const SCALE_STATE_OVER_CAPACITY = 'SCALE_STATE_OVER_CAPACITY';

const states = new Map([
  [SCALE_STATE_DISCOVERED, { description: 'Discovered', color: 'black' }],
  [SCALE_STATE_UNKNOWN, { description: 'Unknown', color: 'red' }],
  [SCALE_STATE_STABLE, { description: 'Stable', color: 'green' }],
  [SCALE_STATE_ZERO, { description: 'Zero Weight', color: 'white' }],
  [SCALE_STATE_MOVING, { description: 'Moving', color: 'yellow' }],
  [SCALE_STATE_UNDER_CAPACITY, { description: 'Under Capacity', color: 'red' }],
  [SCALE_STATE_OVER_CAPACITY, { description: 'Over Capacity', color: 'red' }],
]);

/**
 * Takes any string, so 'X' gives 'Unknown' here instead of undefined, and callers need no check of
 * their own.
 */
export const ScaleStateToDescription = (state: string): string => states.get(state)?.description ?? 'Unknown';
export const ScaleStateToColor = (state: string): string => states.get(state)?.color ?? 'red';
