import { useEffect, useState } from 'react';

const MOMENT_MS = 300;

/** True once the condition has held for a moment: work that ends sooner needs no report. */
export const useLasting = (condition: boolean): boolean => {
  const [lasts, setLasts] = useState(false);
  useEffect(() => {
    if (!condition) return;
    const timer = setTimeout(() => setLasts(true), MOMENT_MS);
    return () => {
      clearTimeout(timer);
      setLasts(false);
    };
  }, [condition]);
  return condition && lasts;
};
