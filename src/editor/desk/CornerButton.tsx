import { ActionIcon, Tooltip } from '@mantine/core';
import type { LucideIcon } from 'lucide-react';

interface CornerButtonProps {
  readonly label: string;
  readonly icon: LucideIcon;
  readonly color?: string;
  readonly tooltip?: 'top' | 'bottom';
  readonly onClick: () => void;
}

/** One button of the groups in the desk's corners. Without `tooltip`, the group has one of its own. */
export const CornerButton = ({ label, icon: Icon, color, tooltip, onClick }: CornerButtonProps) => (
  <Tooltip label={label} position={tooltip} disabled={!tooltip}>
    <ActionIcon aria-label={label} color={color} onClick={onClick}>
      <Icon size={18} />
    </ActionIcon>
  </Tooltip>
);
