import { UnstyledButton } from '@mantine/core';
import type { LucideIcon } from 'lucide-react';
import type { ComponentPropsWithRef } from 'react';
import styles from './DesignTab.module.css';

interface ToolButtonProps extends ComponentPropsWithRef<'button'> {
  readonly icon: LucideIcon;
  readonly title: string;
  /** The tool is in use. */
  readonly isActive?: boolean;
}

/** One tool above the list of objects: its icon, and its name below. */
export const ToolButton = ({
  icon: Icon,
  title,
  isActive,
  className = '',
  onClick,
  ...button
}: ToolButtonProps) => (
  <UnstyledButton
    className={`${styles.tool} ${className}`}
    data-active={isActive || undefined}
    {...button}
    onClick={(event) => {
      onClick?.(event);
      // The next keys are meant for the label, unless the keyboard has pressed the button.
      if (event.detail > 0) event.currentTarget.blur();
    }}
  >
    <Icon size={20} />
    {title}
  </UnstyledButton>
);
