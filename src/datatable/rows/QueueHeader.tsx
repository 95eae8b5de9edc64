/*
 * Derives the state of the checkbox above the queue's column from the shown rows and the queue's
 * summary. With nothing queued a click adds the shown rows; with all of them queued it empties the
 * queue. In the mixed cases the click changes nothing, and the popper's buttons say what each
 * would add or remove.
 */
import { Button, Checkbox, Stack } from '@mantine/core';
import {
  addRows,
  emptyQueue,
  keepRows,
  type QueueSummary,
  type RowQueue,
  removeRows,
} from '../../variables/rowQueue';
import { OrvPopper } from '../../widgets/OrvPopper';
import type { GridRow } from '../table/gridRows';
import styles from './QueueHeader.module.css';

interface QueueHeaderProps {
  readonly shown: readonly GridRow[];
  readonly summary: QueueSummary;
  readonly queue: RowQueue;
  readonly changeQueue: (queue: RowQueue) => void;
}

/** Queues all shown rows or none. Where some are queued, or some are hidden, it asks what is meant. */
export const QueueHeader = ({ shown, summary, queue, changeQueue }: QueueHeaderProps) => {
  const { uniqueRows, hiddenCount: hidden } = summary;
  // Seven queued rows of which two are hidden leave five; if five are shown, all of them are
  // queued.
  const queued = uniqueRows - hidden;
  // Without the check of the length, an empty table would count as fully queued, since 0 equals 0.
  const areAllQueued = shown.length > 0 && queued === shown.length;
  const areSomeQueued = queued > 0 && !areAllQueued;
  const numbers = () => shown.map(({ row }) => row);
  const addShown = () => changeQueue(addRows(queue, numbers()));
  const checkbox = (
    <Checkbox
      aria-label="All Rows"
      checked={areAllQueued && hidden === 0}
      indeterminate={areSomeQueued || hidden > 0}
      onChange={() => {
        if (areSomeQueued || (queued === 0 && hidden > 0)) return;
        // Also reached with hidden rows in the queue; those go too, as the entire queue is
        // emptied.
        if (areAllQueued) changeQueue(emptyQueue);
        else addShown();
      }}
    />
  );
  return (
    <OrvPopper
      on={['hover', 'click']}
      hoverable
      instantShow
      position="bottom left"
      disabled={!areSomeQueued && hidden === 0}
      content={
        <Stack gap={6}>
          {shown.length > queued && (
            <Button size="xs" variant="default" onClick={addShown}>
              Select Visible (Add {shown.length - queued})
            </Button>
          )}
          {queued > 0 && (
            <Button size="xs" variant="default" onClick={() => changeQueue(removeRows(queue, numbers()))}>
              Clear Visible (Remove {queued})
            </Button>
          )}
          {hidden > 0 && (
            <Button size="xs" color="amber" onClick={() => changeQueue(keepRows(queue, new Set(numbers())))}>
              Clear Hidden (Remove {hidden})
            </Button>
          )}
        </Stack>
      }
    >
      <div className={styles.box}>{checkbox}</div>
    </OrvPopper>
  );
};
