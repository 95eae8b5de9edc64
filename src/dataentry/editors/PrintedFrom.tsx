import { ArrowLeft } from 'lucide-react';
import type { ReactNode } from 'react';
import styles from './PrintedFrom.module.css';

interface PrintedFromProps {
  readonly printed: ReactNode;
  readonly source: ReactNode;
}

/** How a value prints, at the left, and what it is made from. */
export const PrintedFrom = ({ printed, source }: PrintedFromProps) => (
  <div className={styles.editor}>
    <div className={styles.column}>{printed}</div>
    <ArrowLeft className={styles.arrow} size={20} strokeWidth={1.75} aria-hidden />
    <div className={styles.column}>{source}</div>
  </div>
);

export const Invalid = ({ children }: { children: string }) => (
  <span className={styles.invalid}>{children}</span>
);
