import { baseName } from '../../lib/paths';
import { handle, listen } from '../../messages/main/registry';
import { referenceOf } from '../../remote/main/command';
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
    const command = requestCallbacks.get(status.requestRef);
    const told = { ...status, requestRef: command?.requestRef ?? referenceOf(status.requestRef) };
    if (!command) return sendMQTTStatus(told);
    const { lifecycle } = status;
    if (lifecycle === 'CMD_RECEIVED') {
      sendMQTTStatus({ ...told, message: command.payload });
      command.payload = undefined;
      // Its sender takes the labels for printed then. The window only knows that they are drawn.
    } else if (lifecycle === 'PRINT_FINISH') void command.ended.then(() => sendMQTTStatus(told));
    else sendMQTTStatus(told);
    command.move(lifecycle);
  });
  listen('commandEnded', async (_, id) => {
    const window = await windowManager.windowOf(id);
    if (window) windowManager.endCommand(window);
  });
  handle('commandFailed', async ({ requestRef, error, isQueued, othersPrint }, id) => {
    const command = requestCallbacks.get(requestRef);
    if (!command || remote.isEnding) return !remote.isEnding;
    const window = await windowManager.windowOf(id);
    const isWaiting = isQueued && command.sender !== 'http';
    if (isWaiting) {
      const text = command.withOutcome(error);
      // Whoever sends the command again must know that its labels still print when the printer goes on.
      const waits = `The ${text === error ? 'labels' : 'others'} wait in Tavrel.`;
      sendMQTTStatus(`${text.replace(/\.$/, '')}. ${waits}`, command.requestRef);
      window?.bringIntoSight();
      return false;
    }
    if (command.sender === 'link')
      void command.ended.then((answer) => {
        const text = 'error' in answer && answer.error.message.replace(/^warning: /, '');
        if (text) void errorBoxes.add('Printing Error', `${baseName(window?.name ?? '')}: ${text}`);
      });
    if (othersPrint) command.leaveOut(error);
    else command.fail(error);
    return !othersPrint;
  });
};
