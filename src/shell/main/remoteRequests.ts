import { requestCallbacks } from '../../remote/main/requestCallbacks';
import { handle } from '../messages/main/registry';
import type { MainContext } from './mainContext';

/** What windows report about commands that came from other programs. */
export const registerRemoteHandlers = ({ startupCallbacks }: MainContext): void => {
  handle('lifecycleStatus', (status) => startupCallbacks.lifecycleReported?.(status));
  handle('commandFailed', (command) => {
    const waiting = requestCallbacks.get(command.requestRef);
    if (waiting) waiting.callback({ error: new Error(command.error) });
    else console.info(`commandFailed: nobody waits for ${command.requestRef}`);
  });
};
