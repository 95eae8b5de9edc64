import type { KeyboardEvent, ReactNode, SyntheticEvent } from 'react';

/** Holds controls inside a menu, which stays open while they are used and leaves them the arrow keys. */
export const DropdownInteractiveItem = ({ children }: { children: ReactNode }) => (
  // biome-ignore lint/a11y/noStaticElementInteractions: only keeps the menu from taking what is meant for the controls
  <div style={{ padding: '4px 8px' }} onClick={keep} onKeyDown={keepKeys}>
    {children}
  </div>
);

const keep = (event: SyntheticEvent) => event.stopPropagation();

const keepKeys = (event: KeyboardEvent) => {
  if (event.key !== 'Escape') event.stopPropagation();
};
