import { type ObjectPanel, textWhileClosed } from '../objectPanel';

export const barcodePanel: ObjectPanel = {
  title: ({ desc }) => desc?.toUpperCase() || '???',
  summary: textWhileClosed,
  forms: [],
};
