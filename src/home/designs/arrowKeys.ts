import type { KeyboardEvent } from 'react';

/** Up and down lead from the name of one design to the next, past its buttons. */
export const moveToNeighbour = (event: KeyboardEvent<HTMLElement>): void => {
  const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
  // While a design is being moved, the arrows choose its place.
  if (!step || event.currentTarget.closest('[data-dragging]')) return;
  event.preventDefault();
  const names = [...document.querySelectorAll<HTMLElement>('[data-design-name]')];
  names[names.indexOf(event.currentTarget) + step]?.focus();
};
