import type { SyntheticEvent } from 'react';

/** For a click into a list's field: typing then replaces the shown name. Needs `keepSelection` beside it. */
export const selectText = ({ currentTarget }: SyntheticEvent<HTMLInputElement>): void =>
  currentTarget.select();

/** For the mouse button's release: the browser would put its cursor into the selected text. */
export const keepSelection = (event: SyntheticEvent): void => event.preventDefault();
