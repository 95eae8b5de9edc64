import { baseName } from '../../lib/paths';
import { handle, listen } from '../../messages/main/registry';
import { commandJournal } from '../../remote/main/commandJournal';
import { receivedCommand } from '../../remote/main/handOver';
import type { RemotePrinting } from '../../remote/main/remotePrinting';
import { requestCallbacks } from '../../remote/main/requestCallbacks';
import type { ErrorBoxes } from './errorBoxes';
import type { MainContext } from './mainContext';

/** What windows report about commands that came from other programs. */
export const registerRemoteHandlers = (
  { windowManager }: MainContext,
  remote: RemotePrinting,
  errorBoxes: ErrorBoxes,
): void => {
  const { sendMQTTStatus } = remote;
  handle('lifecycleStatus', async (status, id) => {
    requestCallbacks.showLife(id);
    const { lifecycle, requestRef } = status;
    // Its sender takes the labels for printed then. The window only knows that they are drawn.
    if (lifecycle === 'PRINT_FINISH') {
      const window = await windowManager.windowOf(id);
      window?.unprinted.whenEnded(requestRef, () => sendMQTTStatus(status));
    } else
      sendMQTTStatus(
        lifecycle === 'CMD_RECEIVED' ? { ...status, message: receivedCommand(requestRef) } : status,
      );
  });
  listen('commandEnded', async (_, id) => {
    const window = await windowManager.windowOf(id);
    if (window) windowManager.endCommand(window);
  });
  handle('commandFailed', async (failure, id) => {
    const { requestRef, isForeign, isQueued } = failure;
    if (remote.isEnding) return false;
    const error = commandJournal.withCount(requestRef, failure.error);
    requestCallbacks.get(requestRef)?.callback({ error: new Error(error) });
    const isGivenUp = requestCallbacks.hasFailed(requestRef);
    // Whoever sends the command again must know that its labels still print when the printer goes on.
    sendMQTTStatus(
      isGivenUp
        ? error
        : isQueued
          ? `${error.replace(/\.$/, '')}. The ${error === failure.error ? 'labels' : 'others'} wait in Tavrel.`
          : error,
      requestRef,
    );
    const window = await windowManager.windowOf(id);
    if (isGivenUp || !isQueued) {
      commandJournal.tell(requestRef);
      window?.unprinted.end(requestRef);
    }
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
