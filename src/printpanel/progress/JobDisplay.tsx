import { Button, Loader, Modal } from '@mantine/core';
import { Ban, CircleAlert, CircleCheck } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { DATA_VIEW_FORM, UI_TAB_DATA } from '../../model/constants';
import type { AppStateRecord } from '../../model/records';
import { cancelPrinting, QUEUE_PAUSED, queueError, retryJob } from '../../printjobs/PrintQueueActions';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { useLasting } from '../../widgets/useLasting';
import { ResetCommunication } from '../printers/ResetCommunication';
import styles from './JobDisplay.module.css';
import { silentPrinter } from './jobProgress';
import { useJobProgress } from './useJobProgress';
import { useJustPrinted } from './useJustPrinted';

const isFormShown = ({ ui }: AppStateRecord): boolean =>
  ui.tabIndex === UI_TAB_DATA && ui.dataTabIndex === DATA_VIEW_FORM;

/** Follows every print of the window, and lets the user pause, resume or cancel it. */
export const JobDisplay = () => {
  const { dispatch } = useAppStore();
  const { error, errorKind, isSpooling, progress, waiting, waitReason, ...queue } = useJobProgress();
  const silent = useAppState(silentPrinter);
  const isOpen = queue.isOpen || Boolean(silent);
  const [cancelled, setCancelled] = useState(false);
  useEffect(() => {
    if (isOpen) setCancelled(false);
  }, [isOpen]);
  const fault = error ?? (silent && 'Printer Not Responding');
  // Whoever fills in a form goes on with the next label while this one prints. Who has asked for none only reads of faults.
  const isMeant = useRef(false);
  if (isOpen) isMeant.current = queue.isAsked || Boolean(fault);
  const takesFocus = !useAppState(isFormShown) && isMeant.current;
  /** Where the next value is typed. A click on a button here must not leave it nowhere. */
  const field = useRef<HTMLElement | null>(null);
  const isLong = useLasting(isOpen);
  const isDisplayed = isOpen && (isLong || Boolean(fault));
  const isJustPrinted = useJustPrinted(isDisplayed);
  // While it closes it says how the print has ended, and nothing else.
  const isComplete = !isOpen && !cancelled;
  const isOver = isComplete || cancelled;

  const cancel = () => {
    dispatch(cancelPrinting());
    setCancelled(true);
  };

  return (
    <>
      <Modal
        opened={isDisplayed}
        onClose={() => {}}
        withCloseButton={false}
        // Over the dialog in which the rows were chosen.
        zIndex={250}
        trapFocus={takesFocus}
        returnFocus={takesFocus}
        withOverlay={takesFocus}
        // Enter still held from starting the print must not cancel it.
        onKeyDown={(event) => event.repeat && event.preventDefault()}
        onFocus={({ currentTarget, relatedTarget }) => {
          if (!currentTarget.contains(relatedTarget)) field.current = relatedTarget as HTMLElement | null;
        }}
        onClick={() => takesFocus || field.current?.focus()}
        size={268}
        classNames={{ body: styles.body }}
        attributes={{ content: { 'aria-label': 'Printing' } }}
      >
        <div className={styles.track}>
          <div
            className={styles.bar}
            data-error={Boolean(fault)}
            style={{ transform: `scaleX(${progress / 100})` }}
          />
        </div>
        {/* No button has the focus at first: whoever presses Enter twice wants the print. */}
        <h2 className={styles.title} data-over={isOver || undefined} tabIndex={-1} data-autofocus>
          {fault ? <CircleAlert size={20} className={styles.fault} /> : <Loader size={18} />}
          {fault ?? waitReason ?? (isSpooling ? 'Generating and Printing' : 'Printing')}
        </h2>
        <div className={styles.status}>
          {isComplete && <Complete />}
          {cancelled && (
            <div>
              <Ban size={56} strokeWidth={1.5} className={styles.cancelled} />
              <div>Cancelling</div>
            </div>
          )}
          {!isOver && !(silent && waiting === 0) && (
            <div>
              <div className={styles.count}>{waiting || '–'}</div>
              {waiting > 0 && <div>Labels Remaining</div>}
            </div>
          )}
        </div>
        {error && (
          <div className={styles.hint}>
            {errorKind === 'log'
              ? 'Resume once the file can be written. For another one or none, cancel, change "Print Log" and print again.'
              : 'Depending on the printer, some labels may need to be reprinted.'}
          </div>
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
          <Button color="red" variant="outline" disabled={isOver} onClick={cancel}>
            Cancel
          </Button>
        </div>
        {/* Below them: it comes in the middle of a print, and its button must not stand where "Pause" stood. */}
        {silent && <ResetCommunication printerId={silent.id} />}
      </Modal>
      {/* Whoever works on doesn't notice it: the next scan, key or click goes where it would have gone. */}
      <div className={styles.printed} role="status">
        {isJustPrinted && <Complete />}
      </div>
    </>
  );
};

const Complete = () => (
  <div>
    <CircleCheck size={56} strokeWidth={1.5} className={styles.complete} />
    <div>Complete</div>
  </div>
);
