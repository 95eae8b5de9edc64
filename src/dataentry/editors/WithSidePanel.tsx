import { useClickOutside } from '@mantine/hooks';
import { type KeyboardEvent, type ReactNode, useState } from 'react';
import styles from './WithSidePanel.module.css';

interface WithSidePanelProps {
  readonly panel: ReactNode;
  /** Names the panel. */
  readonly label: string;
  readonly width: number;
  /** The field. */
  readonly children: ReactNode;
}

/** A field that has its help at the window's right edge, for as long as it is worked in. */
export const WithSidePanel = ({ panel, label, width, children }: WithSidePanelProps) => {
  const [isOpen, setOpen] = useState(false);
  const field = useClickOutside(() => setOpen(false));
  const closeOnEscape = (event: KeyboardEvent) => {
    if (event.key !== 'Escape' || !isOpen) return;
    event.stopPropagation();
    setOpen(false);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: follows what happens to the field in it
    <div
      ref={field}
      // Escape then means this panel, not yet the popup around it.
      data-mantine-escape-popover={isOpen || undefined}
      onFocus={() => setOpen(true)}
      onClick={() => setOpen(true)}
      onBlur={({ relatedTarget, currentTarget }) => {
        if (relatedTarget && !currentTarget.contains(relatedTarget)) setOpen(false);
      }}
      onKeyDown={closeOnEscape}
    >
      {children}
      {isOpen && (
        <aside className={styles.panel} style={{ width }} aria-label={label}>
          {panel}
        </aside>
      )}
    </div>
  );
};
