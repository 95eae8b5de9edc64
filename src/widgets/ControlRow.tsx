import { UnstyledButton } from '@mantine/core';
import type { LucideIcon } from 'lucide-react';
import type { ComponentPropsWithRef, ReactNode } from 'react';
import styles from './ControlRow.module.css';

interface ControlRowProps {
  readonly name: string;
  readonly isLarge?: boolean;
  readonly children: ReactNode;
}

/** Controls of equal width on a common ground, such as bold, italic and underlined. */
export const ControlRow = ({ name, isLarge, children }: ControlRowProps) => (
  <fieldset className={styles.row} aria-label={name} data-large={isLarge || undefined}>
    {children}
  </fieldset>
);

interface RowButtonProps extends ComponentPropsWithRef<'button'> {
  readonly icon: LucideIcon;
  readonly name: string;
  /** For what can be on and off. */
  readonly isOn?: boolean;
  readonly color?: string;
}

/** A control that its icon explains. */
export const RowButton = ({ icon: Icon, name, isOn, color, className = '', ...button }: RowButtonProps) => (
  <UnstyledButton
    className={`${styles.button} ${className}`}
    aria-label={name}
    aria-pressed={isOn}
    data-on={isOn || undefined}
    {...button}
  >
    <Icon color={color} />
  </UnstyledButton>
);
