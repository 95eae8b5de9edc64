import { Unprintable } from '../../drivers/contract';
import { printJobFromJSON } from '../../model/main/printJobTransfer';
import type { PrintCommandRecord, PrintJobRecord } from '../../model/records';
import { endsDocument, isOfDocument, labelsOf } from '../../model/repeats';
import type { JobFollower, PrinterManager } from '../../printers/manager';
import { type Command, isOfNetwork } from '../../remote/main/command';
import { requestCallbacks } from '../../remote/main/requestCallbacks';
import type { AppWindow } from './appWindow';

/**
 * Prints a job of a window, and answers the window and the command that the job is of. The user may cancel it while its
 * picture is read: `isWanted` tells.
 */
export const relayPrintJob = async (
  window: AppWindow,
  sent: PrintJobRecord,
  manager: PrinterManager | null,
  isWanted = () => true,
): Promise<void> => {
  const { id } = sent;
  let isGivenUp = true;
  try {
    const received = await printJobFromJSON(sent);
    if (received.isFirstLabel) window.printName = window.name;
    const job = { ...received, window: window.printName ?? window.name };
    const command = requestCallbacks.get(id);
    if (command?.wants === 'picture') {
      isGivenUp = false;
      command.callback({ picture: job });
    } else if (requestCallbacks.isOver(job)) console.info(`relayPrintJob: ${id} was given up`);
    else {
      const follower: JobFollower = {
        // Its sender may be told meanwhile that it failed, and send it again: it must not come out as well.
        isWanted: () => isWanted() && !requestCallbacks.isOver(job),
        onWait: (reason) => window.send('jobWaits', { id, reason }),
        onBegin: async () => {
          isGivenUp = false;
        },
      };
      const isStuck = () => manager?.isStuck(job) ?? false;
      await requestCallbacks.whilePrinting(window.id ?? '', job, isStuck, () =>
        print(job, manager, command, follower),
      );
    }
  } catch (error) {
    console.error('relayPrintJob', error);
    const { message } = error as Error;
    const command = requestCallbacks.get(id);
    // Labels that wait in vain would hold up all that come after them.
    const isLost = command?.sender === 'http' || (error instanceof Unprintable && isOfNetwork(id));
    if (!isLost) {
      // Somebody has to see it, also in a window that prints out of sight.
      window.bringIntoSight();
      window.send('queueError', { id, error: message });
      return;
    }
    isGivenUp ||= error instanceof Unprintable;
    command?.fail(message);
  }
  // The window knows the rest of it.
  window.send('jobFinished', { id, isGivenUp });
};

/** Runs a printer command. The window doesn't wait for it: its outcome is only logged. */
export const relayPrinterCommand = async (
  command: PrintCommandRecord,
  manager: PrinterManager | null,
): Promise<void> => {
  try {
    await manager?.runCommand(command);
    console.info(`printer command ${command.command} done`);
  } catch (error) {
    console.error(`printer command ${command.command}:`, error);
  }
};

const print = async (
  job: PrintJobRecord,
  manager: PrinterManager | null,
  command: Command | undefined,
  follower: JobFollower,
): Promise<void> => {
  if (!manager) throw new Error('Printer unavailable to start job');
  const isLast = !job.moreLabelsToPrint;
  if (!command) return void (await manager.queuePrintJob(job, follower));
  command.takeBack = () => manager.cancelCommand(job.id);
  const count = labelsOf(job);
  const counting: JobFollower = endsDocument(job)
    ? {
        onBegin: async () => {
          await follower.onBegin?.();
          await command.labelsOnWay(isOfDocument(job) ? (command.planned ?? count) : count);
        },
        onEnd: (isOut) => command.labelsOut(isOut ? count : 0, isOut && isLast),
      }
    : {};
  if (command.wants !== 'pdf') {
    await manager.queuePrintJob(job, { ...follower, ...counting });
    if (isLast) command.lastOut();
    return;
  }
  const windowName = job.window ?? '';
  const { preview } = manager;
  preview.suppressOpen(windowName);
  let ended = true;
  try {
    await manager.queuePrintJob(job, follower);
    ended = isLast;
    if (!ended) return;
    const pdfPath = preview.pdfPath(windowName);
    command.lastOut(pdfPath ? { pdfPath } : {});
  } finally {
    if (ended) preview.allowOpen(windowName);
  }
};
