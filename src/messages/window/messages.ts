import { callMain, onMainMessage } from '../../desktop/window/channel';
import type { NoticesToMain, NoticeToMainName, RequestAnswer, RequestName, RequestPayload } from '../toMain';
import type { NoticesToWindow, NoticeToWindowName } from '../toWindow';

/** Asks the main process; rejects with the text that the user should see. */
export const request = <N extends RequestName>(
  name: N,
  ...payload: RequestPayload<N> extends void ? [] : [RequestPayload<N>]
): Promise<RequestAnswer<N>> => callMain(name, payload[0]) as Promise<RequestAnswer<N>>;

/** Tells the main process something that needs no answer. Notices arrive in the order sent. */
export const notify = <N extends NoticeToMainName>(
  name: N,
  ...payload: NoticesToMain[N] extends void ? [] : [NoticesToMain[N]]
): void => {
  callMain(name, payload[0]).catch((error: Error) => console.error(`notify ${name}: ${error.message}`));
};

/** Runs the handler for every such message of the main process; returns how to stop that. */
export const onMessage = <N extends NoticeToWindowName>(
  name: N,
  handler: (payload: NoticesToWindow[N]) => void,
): (() => void) => onMainMessage(name, handler as (payload: unknown) => void);
