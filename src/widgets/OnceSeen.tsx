import { useIntersection } from '@mantine/hooks';
import { type ReactNode, useState } from 'react';

interface OnceSeenProps {
  /** Draws it at once. */
  readonly isSeen: boolean;
  /** About the height of what will be there. */
  readonly height: number;
  readonly children: ReactNode;
}

/** Draws what is in it when the user first scrolls to it: a thousand forms at once would take half a minute. */
export const OnceSeen = ({ isSeen, height, children }: OnceSeenProps) => {
  const [hasCome, setCome] = useState(isSeen);
  const { ref, entry } = useIntersection();
  if (!hasCome && (isSeen || entry?.isIntersecting)) setCome(true);
  return hasCome ? children : <div ref={ref} style={{ height }} />;
};
