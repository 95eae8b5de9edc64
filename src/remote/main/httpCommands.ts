import { normalizePrintPayload } from '../command';
import { readVariables, UNREADABLE } from '../givenVariables';
import type { CommandRoad } from './commandRoad';
import { isPictureRequest, type OnCommand } from './httpRoutes';

/** Gives the commands of HTTP requests to their designs and waits for what they print. */
export const makeOnCommand =
  ({ resolveDesign, queuePayload }: CommandRoad): OnCommand =>
  async (method, command, fields, gone) => {
    if (command !== 'print' && command !== 'pdf') throw new Error('unknown command');
    if (command === 'print' && !fields.rows && !hasKeys(fields.variables)) {
      const text = 'variables (RJSON) or rows required';
      throw new Error(typeof fields.variables === 'string' ? `${text}. ${UNREADABLE}` : text);
    }
    const variables = readVariables(fields.variables);
    const wantsPicture = command === 'print' && isPictureRequest(method, fields);
    const payload = resolveDesign(
      normalizePrintPayload({ ...fields, variables, isForeign: true, wantsPicture }),
    );
    const queued = queuePayload(payload, 'http', wantsPicture ? 'picture' : command);
    if (!queued) throw new Error('file not found');
    // Nobody will see that picture or document any more. What was to be printed still is.
    if (command === 'pdf' || wantsPicture)
      gone?.addEventListener('abort', () => queued.callback({ error: new Error('The caller has gone.') }));
    const answer = await queued.ended;
    if ('error' in answer) throw answer.error;
    return answer;
  };

const hasKeys = (value: unknown): boolean =>
  typeof value === 'object' && value !== null && Object.keys(value).length > 0;
