import { Menu } from '@mantine/core';
import type { CSSProperties, ReactNode } from 'react';

interface OrvDropHeaderProps {
  readonly children?: ReactNode;
  /** Shown when there are no children. */
  readonly content?: ReactNode;
  readonly style?: CSSProperties;
}

/** The heading of a menu or of a group in it. */
export const OrvDropHeader = ({ children, content, style }: OrvDropHeaderProps) => (
  <Menu.Label style={{ textDecoration: 'underline', ...style }}>{children ?? content}</Menu.Label>
);
