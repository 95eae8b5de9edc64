import { UnstyledButton } from '@mantine/core';
import { AlignJustify, Minus, Plus } from 'lucide-react';
import { createContext, useContext } from 'react';
import { addCopy, emptyQueue, type RowQueue, removeCopy } from '../../variables/rowQueue';
import styles from './QueueCell.module.css';

interface QueueValue {
  readonly queue: RowQueue;
  readonly change: (queue: RowQueue) => void;
  /** Rows can be put in another order. */
  readonly isMovable: boolean;
}

/** What the cells of the queue's column show, so that a change draws them and not the table. */
export const QueueContext = createContext<QueueValue>({
  queue: emptyQueue,
  change: () => {},
  isMovable: false,
});

/** How often a row prints. A click on the row itself takes it in and out. */
export const QueueCell = ({ row }: { row: number }) => {
  const { queue, change, isMovable } = useContext(QueueContext);
  const count = queue.get(row);
  if (!count) return <span className={styles.box} />;
  return (
    <span className={styles.controls} data-queue-controls>
      {isMovable && (
        <span className={styles.handle} data-handle>
          <AlignJustify size={14} />
        </span>
      )}
      <span className={styles.count}>
        <UnstyledButton
          tabIndex={-1}
          aria-label={`One less of row ${row}`}
          onClick={() => change(removeCopy(queue, row))}
        >
          <Minus size={13} strokeWidth={2} />
        </UnstyledButton>
        <b>×{count}</b>
        <UnstyledButton
          tabIndex={-1}
          aria-label={`One more of row ${row}`}
          onClick={() => change(addCopy(queue, row))}
        >
          <Plus size={13} strokeWidth={2} />
        </UnstyledButton>
      </span>
    </span>
  );
};
