import { requestCallbacks } from '../../remote/main/requestCallbacks';
import { handle } from '../messages/main/registry';
import type { MainContext } from './mainContext';

/** What windows report about commands that came from other programs. */
export const registerRemoteHandlers = ({ startupCallbacks }: MainContext): void => {
  handle('lifecycleStatus', (status, id) => {
    startupCallbacks.lifecycleReported?.(status);
    requestCallbacks.showLife(id);
  });
  handle('commandFailed', ({ requestRef, error }) => {
    const waiting = requestCallbacks.get(requestRef);
    if (waiting) waiting.callback({ error: new Error(error) });
    else console.info(`commandFailed: nobody waits for ${requestRef}`);
    return requestCallbacks.hasFailed(requestRef);
  });
};
