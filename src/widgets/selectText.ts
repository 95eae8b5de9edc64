import type { SyntheticEvent } from 'react';

/** A long text stays in view from its beginning. */
export const selectAll = (input: HTMLInputElement): void => {
  input.select();
  requestAnimationFrame(() => {
    input.scrollLeft = 0;
  });
};

/** For a click into a list's field: typing then replaces the shown name. Needs `keepSelection` beside it. */
export const selectText = ({ currentTarget }: SyntheticEvent<HTMLInputElement>): void =>
  selectAll(currentTarget);

/** For the mouse button's release: the browser would put its cursor into the selected text. */
export const keepSelection = (event: SyntheticEvent): void => event.preventDefault();
