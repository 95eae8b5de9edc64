import { useCallback, useState } from 'react';

/** How far beyond the visible part entries are ready, in pixels. */
const MARGIN = 600;

const told = new WeakMap<Element, (isNear: boolean) => void>();
const observers = new WeakMap<Element, IntersectionObserver>();

/**
 * Whether an element of a long list can be seen soon; the others need no more than a text in their place. What has the
 * focus stays.
 */
export const useNearView = <E extends Element>(isLong: boolean) => {
  const [isNear, setNear] = useState(!isLong);
  const ref = useCallback(
    (element: E | null) => {
      if (!element || !isLong) return;
      const observer = observerFor(scrollerOf(element));
      told.set(element, (isInView) => setNear(isInView || element.contains(document.activeElement)));
      observer.observe(element);
      return () => observer.unobserve(element);
    },
    [isLong],
  );
  return { isNear: isNear || !isLong, ref };
};

const observerFor = (scroller: Element): IntersectionObserver => {
  const known = observers.get(scroller);
  if (known) return known;
  const observer = new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) told.get(target)?.(isIntersecting);
    },
    { root: scroller, rootMargin: `${MARGIN}px 0px` },
  );
  observers.set(scroller, observer);
  return observer;
};

const scrollerOf = (element: Element): Element => {
  for (let at = element.parentElement; at; at = at.parentElement)
    if (/auto|scroll/.test(getComputedStyle(at).overflowY)) return at;
  return document.documentElement;
};
