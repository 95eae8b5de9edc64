import { CloseButton } from '@mantine/core';
import type { ReactNode } from 'react';
import styles from './integration.module.css';

interface GuidePanelProps {
  readonly onClose: () => void;
  readonly children: ReactNode;
}

/** Stands at the window's left edge, where it hides nothing of the popup that opened it. */
export const GuidePanel = ({ onClose, children }: GuidePanelProps) => (
  <aside className={styles.guide} aria-label="Guide">
    <CloseButton className={styles.close} aria-label="Close Guide" onClick={onClose} />
    {children}
  </aside>
);
