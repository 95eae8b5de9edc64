import { Stack } from '@mantine/core';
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
    <Stack gap={6}>{printed}</Stack>
    <ArrowLeft className={styles.arrow} size={20} aria-hidden />
    <Stack gap={6}>{source}</Stack>
  </div>
);

export const Invalid = ({ children }: { children: string }) => (
  <span className={styles.invalid}>{children}</span>
);
