import { type OnWait, Unprintable } from '../../drivers/contract';
import { printCommandFromJSON, printJobFromJSON } from '../../model/main/printJobTransfer';
import type { PrintJobRecord } from '../../model/records';
import type { JobFollower, PrinterManager } from '../../printers/manager';
import { commandJournal } from '../../remote/main/commandJournal';
import { requestCallbacks, type WaitingRequest } from '../../remote/main/requestCallbacks';
import type { AppWindow } from './appWindow';

/**
 * Prints a job of a window and answers the window, and the remote request that waits for the job. The user may
 * cancel the job while its picture is read: `isWanted` tells.
 */
export const relayPrintJob = async (
  window: AppWindow,
  text: string,
  manager: PrinterManager | null,
  isWanted = () => true,
): Promise<void> => {
  let waiting: WaitingRequest | undefined;
  try {
    const received = await printJobFromJSON(text);
    if (received.isFirstLabel) window.printName = window.name;
    const job = { ...received, window: window.printName ?? window.name };
    waiting = requestCallbacks.get(job.id);
    if (waiting?.callbackHandlesPrinting) waiting.callback({ picture: job });
    else if (requestCallbacks.isOver(job.id)) console.info(`relayPrintJob: ${job.id} was given up`);
    else {
      const onWait = (reason: string | null) => window.send('jobWaits', { id: job.id, reason });
      const isStuck = () => manager?.isStuck(job) ?? false;
      await requestCallbacks.whilePrinting(
        window.id ?? '',
        () => print(job, manager, { waiting, isWanted, onWait }),
        isStuck,
        job,
      );
    }
    if (!job.moreLabelsToPrint) window.unprinted.end(job.id);
    // The window knows the rest of it.
    window.send('jobFinished', JSON.stringify({ id: job.id }));
  } catch (error) {
    console.error('relayPrintJob', error);
    // Somebody has to hear of it: the program that waits, else the user, also in a window that prints out of sight.
    const { id } = JSON.parse(text);
    if (waiting)
      waiting.callback({ error: new Error(commandJournal.withCount(id, (error as Error).message)) });
    // Labels that wait in vain would hold up all that come after them.
    else if (!(error instanceof Unprintable && requestCallbacks.giveUp(id))) window.bringIntoSight();
    window.send('queueError', { id, error: (error as Error).message });
  }
};

/** Runs a printer command. The window doesn't wait for it: its outcome is only logged. */
export const relayPrinterCommand = async (text: string, manager: PrinterManager | null): Promise<void> => {
  const command = printCommandFromJSON(text);
  try {
    await manager?.runCommand(command);
    console.info(`printer command ${command.command} done`);
  } catch (error) {
    console.error(`printer command ${command.command}:`, error);
  }
};

interface Following {
  readonly waiting: WaitingRequest | undefined;
  readonly isWanted: () => boolean;
  readonly onWait: OnWait;
}

const print = async (
  job: PrintJobRecord,
  manager: PrinterManager | null,
  { waiting, isWanted: isWantedHere, onWait }: Following,
): Promise<void> => {
  if (!manager) throw new Error('Printer unavailable to start job');
  const queueJob = async () => {
    // Its caller may be told meanwhile that it failed, and send it again: it must not come out as well.
    const isWanted = () => isWantedHere() && !requestCallbacks.hasFailed(job.id);
    const giveUp = () => manager.cancelRequest(job.id);
    waiting?.failed.addEventListener('abort', giveUp);
    const follower: JobFollower = {
      isWanted,
      onWait,
      onBegin: () => commandJournal.labelBegins(job),
      onEnd: (isOut) => commandJournal.labelEnds(job, isOut),
    };
    await manager.queuePrintJob(job, follower).finally(() => {
      waiting?.failed.removeEventListener('abort', giveUp);
    });
  };
  if (!waiting?.returnsPdf) {
    await queueJob();
    // What is left of the print may still fail.
    if (!job.moreLabelsToPrint) waiting?.callback({});
    return;
  }
  const windowName = job.window ?? '';
  const { preview } = manager;
  preview.suppressOpen(windowName);
  let ended = true;
  try {
    await queueJob();
    ended = !job.moreLabelsToPrint;
    if (!ended) return;
    const pdfPath = preview.pdfPath(windowName);
    waiting.callback(pdfPath ? { pdfPath } : {});
  } finally {
    if (ended) preview.allowOpen(windowName);
  }
};
