import { baseName } from '../../lib/paths';
import { handle, listen } from '../../messages/main/registry';
import { receivedCommand } from '../../remote/main/handOver';
import type { RemotePrinting } from '../../remote/main/remotePrinting';
import { requestCallbacks } from '../../remote/main/requestCallbacks';
import type { ErrorBoxes } from './errorBoxes';
import type { MainContext } from './mainContext';

/** What windows report about commands that came from other programs. */
export const registerRemoteHandlers = (
  { windowManager }: MainContext,
  { sendMQTTStatus }: RemotePrinting,
  errorBoxes: ErrorBoxes,
): void => {
  handle('lifecycleStatus', (status, id) => {
    const isReceived = status.lifecycle === 'CMD_RECEIVED';
    sendMQTTStatus(isReceived ? { ...status, message: receivedCommand(status.requestRef) } : status);
    requestCallbacks.showLife(id);
  });
  listen('commandEnded', async (_, id) => {
    const window = await windowManager.windowOf(id);
    if (window) windowManager.endCommand(window);
  });
  handle('commandFailed', async (failure, id) => {
    const { requestRef, isForeign, isQueued } = failure;
    const error = requestCallbacks.withCount(requestRef, failure.error);
    requestCallbacks.get(requestRef)?.callback({ error: new Error(error) });
    const isGivenUp = requestCallbacks.hasFailed(requestRef);
    // Whoever sends the command again must know that its labels still print when the printer goes on.
    sendMQTTStatus(
      isGivenUp
        ? error
        : isQueued
          ? `${error}. The ${error === failure.error ? 'labels' : 'others'} wait in Tavrel.`
          : error,
      requestRef,
    );
    const window = await windowManager.windowOf(id);
    if (isGivenUp || !isQueued) window?.unprinted.delete(requestRef);
    if (isGivenUp) return true;
    if (isQueued) window?.bringIntoSight();
    else if (!isForeign)
      void errorBoxes.add(
        'Printing Error',
        `${baseName(window?.name ?? '')}: ${error.replace(/^warning: /, '')}`,
      );
    return false;
  });
};
