import { Button, Loader, Modal } from '@mantine/core';
import { Ban, CircleAlert, CircleCheck } from 'lucide-react';
import { useEffect, useState } from 'react';
import {
  clearQueue,
  QUEUE_PAUSED,
  queueError,
  retryJob,
  setSpooling,
} from '../../printjobs/PrintQueueActions';
import { useAppStore } from '../../widgets/appStore';
import styles from './JobDisplay.module.css';
import { useJobProgress } from './useJobProgress';

/** Follows every print of the window, and lets the user pause, resume or cancel it. */
export const JobDisplay = () => {
  const { dispatch } = useAppStore();
  const { isOpen, error, isSpooling, progress, waiting } = useJobProgress();
  const [cancelled, setCancelled] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every opening and closing begins anew
  useEffect(() => setCancelled(false), [isOpen]);
  const isComplete = !cancelled && !isSpooling && !error && waiting === 0;

  const cancel = () => {
    dispatch(setSpooling(null));
    dispatch(clearQueue());
    setCancelled(true);
  };

  return (
    <Modal
      opened={isOpen}
      onClose={() => {}}
      withCloseButton={false}
      // Enter still held from starting the print must not cancel it.
      onKeyDown={(event) => event.repeat && event.preventDefault()}
      size={268}
      classNames={{ body: styles.body }}
      attributes={{ content: { 'aria-label': 'Printing' } }}
    >
      <div className={styles.track}>
        <div
          className={styles.bar}
          data-error={Boolean(error)}
          style={{ transform: `scaleX(${progress / 100})` }}
        />
      </div>
      {/* No button has the focus at first: whoever presses Enter twice wants the print. */}
      <h2 className={styles.title} tabIndex={-1} data-autofocus>
        {error ? <CircleAlert size={20} strokeWidth={1.75} className={styles.fault} /> : <Loader size={18} />}
        {error ?? (isSpooling ? 'Generating and Printing' : 'Printing')}
      </h2>
      <div className={styles.status}>
        {isComplete && (
          <div>
            <CircleCheck size={56} strokeWidth={1.5} className={styles.complete} />
            <div>Complete</div>
          </div>
        )}
        {cancelled && (
          <div>
            <Ban size={56} strokeWidth={1.5} className={styles.cancelled} />
            <div>Cancelling</div>
          </div>
        )}
        {!cancelled && !isComplete && (
          <div>
            <div className={styles.count}>{waiting || '–'}</div>
            {waiting > 0 && <div>Labels Remaining</div>}
          </div>
        )}
      </div>
      {error && (
        <div className={styles.hint}>Depending on the printer, some labels may need to be reprinted.</div>
      )}
      <div className={styles.buttons}>
        {error && (
          <Button color="green" onClick={() => dispatch(retryJob())}>
            Resume
          </Button>
        )}
        {!error && waiting > 1 && (
          <Button color="green" onClick={() => dispatch(queueError(QUEUE_PAUSED))}>
            Pause
          </Button>
        )}
        <Button color="red" variant="outline" disabled={isComplete} onClick={cancel}>
          Cancel
        </Button>
      </div>
    </Modal>
  );
};
