import { type ObjectPanel, textWhileClosed } from '../objectPanel';

const byScale = "Use the 'Scale' control to adjust barcode size.";

export const barcodePanel: ObjectPanel = {
  title: ({ desc }) => desc?.toUpperCase() || '???',
  summary: textWhileClosed,
  sizes: { width: byScale, height: byScale },
  forms: [],
};
