import { wait } from '../../lib/promises';
import type { FinishedDocument } from '../groups';

const RETRY_MS = 1000;

/** Why a printer does not take a document. */
export interface Refusal {
  readonly reason: string;
  /** It prints something else. */
  readonly isBusy?: boolean;
  /** It may be found in a moment. */
  readonly mayPass?: boolean;
}

/**
 * Offers a document until it is taken. A busy printer is no fault: the document waits for it, and the user reads why, until
 * it is taken or cancelled.
 */
export const offerUntilTaken = async (
  offer: () => Promise<Refusal | null>,
  { onWait, signal }: Pick<FinishedDocument, 'onWait' | 'signal'>,
  patienceMs = 0,
): Promise<void> => {
  const giveUpAt = Date.now() + patienceMs;
  let isWaiting = false;
  try {
    for (;;) {
      const refusal = await offer();
      if (!refusal) return;
      const { isBusy, mayPass, reason } = refusal;
      if (!isBusy && !(mayPass && Date.now() < giveUpAt)) throw new Error(reason);
      if (isBusy && !isWaiting) {
        isWaiting = true;
        onWait?.(reason);
      }
      await wait(RETRY_MS);
      signal.throwIfAborted();
    }
  } finally {
    if (isWaiting) onWait?.(null);
  }
};
