/*
 * Offers an icon button whose name is both the hover text and the accessible label, since the icon
 * alone says nothing to a screen reader.
 */
import { ActionIcon } from '@mantine/core';
import type { ReactNode } from 'react';
import { OrvPopper } from '../../widgets/OrvPopper';

interface TitleActionProps {
  readonly name: string;
  readonly icon: ReactNode;
  readonly color?: string;
  readonly onClick: () => void;
}

/** An icon beside the name of a design. */
export const TitleAction = ({ name, icon, color, onClick }: TitleActionProps) => (
  <OrvPopper on="hover" position="top center" content={name}>
    <ActionIcon size={28} color={color} aria-label={name} onClick={onClick}>
      {icon}
    </ActionIcon>
  </OrvPopper>
);
