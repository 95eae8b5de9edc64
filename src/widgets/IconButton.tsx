import { ActionIcon, type ActionIconProps } from '@mantine/core';
import type { LucideIcon } from 'lucide-react';
import type { ComponentPropsWithRef, ReactNode } from 'react';
import { OrvPopper, type OrvPopperProps } from './OrvPopper';

interface IconButtonProps extends ActionIconProps, Omit<ComponentPropsWithRef<'button'>, 'color' | 'style'> {
  readonly icon: LucideIcon;
  readonly name: string;
  readonly iconSize?: number;
  /** Explains it in place of its name. */
  readonly help?: ReactNode;
  /** Where that stands. */
  readonly position?: OrvPopperProps['position'];
}

/** A button that its icon explains, and its name when the pointer rests on it. */
export const IconButton = ({
  icon: Icon,
  name,
  iconSize,
  help = name,
  position = 'bottom center',
  ...button
}: IconButtonProps) => (
  <OrvPopper position={position} content={help}>
    <ActionIcon aria-label={name} {...button}>
      <Icon size={iconSize} />
    </ActionIcon>
  </OrvPopper>
);
