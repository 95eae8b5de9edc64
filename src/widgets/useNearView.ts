import { useCallback, useState } from 'react';

/** How far beyond the visible part entries are ready, in pixels. */
const MARGIN = 600;

const told = new WeakMap<Element, (isNear: boolean) => void>();
/** One for all: a thousand would be slow. */
let observer: IntersectionObserver | undefined;

const tell = (entries: readonly IntersectionObserverEntry[]): void => {
  for (const { target, isIntersecting } of entries) told.get(target)?.(isIntersecting);
};

/**
 * Whether an element of a long list can be seen soon; the others need no more than a text in their place. What has the
 * focus stays.
 */
export const useNearView = <E extends Element>(isLong: boolean) => {
  const [isNear, setNear] = useState(!isLong);
  const ref = useCallback(
    (element: E | null) => {
      if (!element || !isLong) return;
      told.set(element, (isInView) => setNear(isInView || element.contains(document.activeElement)));
      observer ??= new IntersectionObserver(tell, { scrollMargin: `${MARGIN}px 0px` });
      observer.observe(element);
      return () => observer?.unobserve(element);
    },
    [isLong],
  );
  return { isNear: isNear || !isLong, ref };
};
