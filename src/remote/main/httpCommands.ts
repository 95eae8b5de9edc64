import { normalizePrintPayload } from '../command';
import { readVariables, UNREADABLE } from '../givenVariables';
import { commandJournal } from './commandJournal';
import type { CommandRoad } from './commandRoad';
import { isPictureRequest, type OnCommand } from './httpRoutes';
import { requestCallbacks } from './requestCallbacks';

/** Gives the commands of HTTP requests to their designs and waits for what they print. */
export const makeOnCommand =
  ({ resolveDesign, queuePayload, stopCommand }: CommandRoad): OnCommand =>
  async (method, command, fields, gone) => {
    if (command !== 'print' && command !== 'pdf') throw new Error('unknown command');
    const { requestRef } = fields;
    const returnsPdf = command === 'pdf';
    if (commandJournal.printedEarlier(requestRef) || requestCallbacks.isUsed(requestRef)) {
      const text = `HTTPServer ${returnsPdf ? 'pdf' : 'onCommand'} duplicate requestRef`;
      const outcome = commandJournal.toldAgain(requestRef);
      throw new Error(outcome ? `${text}. ${outcome}` : text);
    }
    if (!returnsPdf && !fields.rows && !hasKeys(fields.variables)) {
      const text = 'variables (RJSON) or rows required';
      throw new Error(typeof fields.variables === 'string' ? `${text}. ${UNREADABLE}` : text);
    }
    const variables = readVariables(fields.variables);
    const wantsPicture = !returnsPdf && isPictureRequest(method, fields);
    const returnsLabels = returnsPdf || wantsPicture;
    const payload = resolveDesign(
      normalizePrintPayload({ ...fields, variables, isForeign: true, wantsPicture, returnsLabels }),
    );
    const answer = requestCallbacks.wait(requestRef, {
      callbackHandlesPrinting: wantsPicture,
      returnsPdf,
      window: payload.file as string,
    });
    queuePayload(payload);
    // Nobody will see that picture or document any more. What was to be printed still is.
    if (returnsLabels) gone?.addEventListener('abort', () => stopCommand(requestRef), { once: true });
    return answer;
  };

const hasKeys = (value: unknown): boolean =>
  typeof value === 'object' && value !== null && Object.keys(value).length > 0;
