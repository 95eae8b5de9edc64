/*
 * Decides the caption of the print button and the row text that goes with it. A queue with copies
 * wins over whatever a filter shows; without one, the number of shown rows and of filters decides,
 * and null means there is nothing to offer.
 */
import type { QueueSummary } from '../../variables/rowQueue';
import { stringifyRowNumbers } from '../../variables/rowText';
import type { GridRow } from '../table/gridRows';

export interface PrintChoice {
  readonly caption: string;
  /** The rows to print, as a text. */
  readonly rows: string;
}

interface Situation {
  readonly summary: QueueSummary;
  readonly text: string;
  readonly shown: readonly GridRow[];
  readonly filterCount: number;
}

/** What the dialog's button prints: the queued rows, or else the ones that a filter has found. */
export const printChoice = ({ summary, text, shown, filterCount }: Situation): PrintChoice | null => {
  if (summary.totalCopies > 0) return { caption: queueCaption(summary), rows: text };
  if (filterCount === 0) return null;
  const found = () => stringifyRowNumbers(shown.map(({ row }) => row));
  // One shown row is enough under several filters; more rows, or none, need exactly one filter.
  if (shown.length === 1) return { caption: 'Print', rows: found() };
  return filterCount === 1 ? { caption: 'Print Visible', rows: found() } : null;
};

const queueCaption = ({ totalCopies, uniqueRows, hiddenCount }: QueueSummary): string => {
  const rows = `${uniqueRows} ${uniqueRows === 1 ? 'Row' : 'Rows'}`;
  const hidden = hiddenCount > 0 ? `${hiddenCount} Hidden` : '';
  // Equal counts mean one copy per row. "2(x5), 4, 6" makes 7 copies of 3 rows, so labels are
  // named first.
  if (totalCopies === uniqueRows) return `Print ${rows}${hidden && ` (${hidden})`}`;
  const labels = `${totalCopies} ${totalCopies === 1 ? 'Label' : 'Labels'}`;
  return `Print ${labels} (${rows}${hidden && `, ${hidden}`})`;
};
