import { baseName } from '../../lib/paths';
import { handle, listen } from '../../messages/main/registry';
import { CommandWarning } from '../../remote/command';
import { isOfProgram, referenceOf } from '../../remote/main/command';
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
  handle('commandFailed', async ({ requestRef, error, kind }, id) => {
    const command = requestCallbacks.get(requestRef);
    if (!command || remote.isEnding) return;
    if (command.sender === 'link')
      void command.ended.then(async (answer) => {
        if (!('error' in answer)) return;
        const design = baseName((await windowManager.windowOf(id))?.name ?? '');
        await errorBoxes.add('Printing Error', `${design}: ${answer.error.message}`);
      });
    if (kind === 'labels missing' && command.wants === 'print') command.leaveOut(error);
    else if (kind === 'warning') command.callback({ error: new CommandWarning(error) });
    else command.fail(error);
  });
  listen('labelsWait', ({ ids, error }) => {
    for (const command of ids.flatMap((id) => requestCallbacks.get(id) ?? [])) {
      const { requestRef, sender } = command;
      // Who waits for an answer takes them for lost, and may send them again.
      if (sender === 'http') command.fail(error);
      const text = command.standsFor(error);
      if (text && isOfProgram(command.id)) sendMQTTStatus(text, requestRef);
    }
  });
};
