/*
 * Describes the barcode's panel. Its sizes are texts and not `true`, so the geometry panel makes
 * width and height read-only and shows the text as their tooltip.
 */
import { type ObjectPanel, textWhileClosed } from '../objectPanel';
import { BarcodeForm } from './BarcodeForm';
import { BarcodeOriginRotationForm } from './BarcodeOriginRotationForm';

const byScale = "Use the 'Scale' control to adjust barcode size.";

export const barcodePanel: ObjectPanel = {
  // A missing or empty description gives '???', and 'abc' gives 'ABC'.
  title: ({ desc }) => String(desc ?? '').toUpperCase() || '???',
  summary: textWhileClosed,
  sizes: { width: byScale, height: byScale },
  forms: [BarcodeForm, BarcodeOriginRotationForm],
};
