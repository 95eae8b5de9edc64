import { noteOpening, withdrawNote } from '../../actions/document/openingNotes';
import { wait } from '../../lib/promises';
import { request } from '../../messages/window/messages';
import { nameOfDesignPrinter, onSavedPrinter, printerOfDesign } from '../../model/designPrinter';
import type { AppStateRecord } from '../../model/records';
import type { Store } from '../../model/store';

// Labels for which nobody names a printer are meant for the design's own. While that is switched off they wait: the
// preview would open a document that nobody sees.

const LOOK_MS = 250;

/** When the program starts, and when a cable is moved, printers are found a moment later. */
const PATIENCE_MS = 5000;

export const missingPrinter = (state: AppStateRecord): string => {
  const design = onSavedPrinter(state);
  return design.designPrinter?.id
    ? `The design's printer is not connected: ${nameOfDesignPrinter(design)}`
    : 'The design has no printer of its own, and it is not clear which of those connected is meant. Please name one, or choose it on the Print tab and save the design.';
};

interface Waiting {
  readonly requestRef?: string;
  readonly signal?: AbortSignal;
}

/** Resolves when the design's printer is there, or with false when nobody waits for the labels any more. */
export const designPrinterListed = async (
  { getState }: Store,
  { requestRef, signal }: Waiting = {},
): Promise<boolean> => {
  const since = performance.now();
  let told: string | null = null;
  try {
    while (!printerOfDesign(onSavedPrinter(getState()))) {
      if (signal?.aborted) return false;
      if (told === null && performance.now() - since > PATIENCE_MS) {
        told = missingPrinter(getState());
        noteOpening(noteOf(told));
        // Who has asked for an answer takes the labels for lost then, and may send them again.
        if (requestRef && (await request('commandFailed', { requestRef, error: told, isQueued: true })))
          return false;
      }
      await wait(LOOK_MS);
    }
    return true;
  } finally {
    if (told !== null) withdrawNote(noteOf(told));
  }
};

const noteOf = (text: string): string =>
  `${text}. Labels of other programs wait for it. To print them elsewhere, choose another printer and save the design.`;
