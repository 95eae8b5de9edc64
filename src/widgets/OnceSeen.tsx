import { type ReactNode, useEffect, useRef, useState } from 'react';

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
  if (isSeen && !hasCome) setCome(true);
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!place.current) return;
    const observer = new IntersectionObserver((entries) => {
      if (entries.some(({ isIntersecting }) => isIntersecting)) setCome(true);
    });
    observer.observe(place.current);
    return () => observer.disconnect();
  }, []);
  return hasCome ? children : <div ref={place} style={{ height }} />;
};
