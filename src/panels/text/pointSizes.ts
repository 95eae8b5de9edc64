import { leadingNumber } from '../../lib/numbers';

/** Whether a size in points may be typed so: up to 999.9. */
export const isPointSizeText = (text: string): boolean => /^\d{0,3}(\.\d?)?$/.test(text);

/** The size that an arrow key makes of the typed one; null when there is none. */
export const steppedPointSize = (text: string, direction: 1 | -1): string | null => {
  const typed = leadingNumber(text);
  if (Number.isNaN(typed)) return null;
  const rounded = Math.round(typed * 10) / 10;
  const stepped = direction > 0 ? rounded + 1 : Math.max(rounded - 1, 1);
  const result = stepped.toFixed(1);
  return stepped !== typed && isPointSizeText(result) ? result : null;
};
