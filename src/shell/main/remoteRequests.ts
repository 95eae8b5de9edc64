import { baseName } from '../../lib/paths';
import { handle, listen } from '../../messages/main/registry';
import { CommandWarning } from '../../remote/command';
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
  handle('lifecycleStatus', ({ requestRef: id, ...status }, window) => {
    requestCallbacks.showLife(window);
    const command = requestCallbacks.get(id);
    const tell = (told: object = status) => sendMQTTStatus(told, referenceOf(id));
    if (command && status.lifecycle === 'CMD_RECEIVED') {
      tell({ ...status, message: command.payload });
      command.payload = undefined;
      // Its sender takes the labels for printed then, unless it has read before why they aren't. The window only knows that
      // they are drawn.
    } else if (status.lifecycle === 'PRINT_FINISH') void Promise.resolve(command?.ended).then(() => tell());
    else tell();
    command?.move(status.lifecycle);
  });
  listen('commandEnded', async (_, id) => {
    const window = await windowManager.windowOf(id);
    if (window) windowManager.endCommand(window);
  });
  handle('commandFailed', async ({ requestRef: id, error, kind }, window) => {
    const command = requestCallbacks.get(id);
    if (!command || remote.isEnding) return;
    if (command.sender === 'link')
      void command.ended.then(async (answer) => {
        if (!('error' in answer)) return;
        const design = baseName((await windowManager.windowOf(window))?.name ?? '');
        await errorBoxes.add('Printing Error', `${design}: ${answer.error.message}`);
      });
    if (kind === 'labels missing' && command.wants === 'print') command.leaveOut(error);
    else if (kind === 'warning') command.callback({ error: new CommandWarning(error) });
    else command.fail(error);
  });
  listen('labelsWait', ({ ids, error, isPaused }) => {
    for (const command of ids.flatMap((id) => requestCallbacks.get(id) ?? [])) {
      const { requestRef, sender, isOfProgram, wants } = command;
      // Labels for a printer wait as long as somebody wants them to.
      if (isPaused && wants === 'print') continue;
      // Who waits for an answer takes them for lost, and may send them again.
      if (sender === 'http') command.fail(error);
      const text = command.standsFor(error);
      if (text && isOfProgram) sendMQTTStatus(text, requestRef);
    }
  });
};
