import type { NoticesToMain, NoticeToMainName, RequestAnswer, RequestName, RequestPayload } from '../toMain';

type Handler = (payload: unknown, window: string) => unknown;

const requestHandlers = new Map<string, Handler>();
const noticeListeners = new Map<string, Handler[]>();

/** Sets the one handler of a request. `window` is the id of the sending window's page. */
export const handle = <N extends RequestName>(
  name: N,
  handler: (payload: RequestPayload<N>, window: string) => RequestAnswer<N> | Promise<RequestAnswer<N>>,
): void => {
  if (requestHandlers.has(name)) throw new Error(`Request ${name} has a handler already`);
  requestHandlers.set(name, handler as Handler);
};

export const listen = <N extends NoticeToMainName>(
  name: N,
  listener: (payload: NoticesToMain[N], window: string) => void,
): void => {
  noticeListeners.set(name, [...(noticeListeners.get(name) ?? []), listener as Handler]);
};

/** Carries one message of a window to its handler or listeners. */
export const dispatchMessage = async (name: string, payload: unknown, window: string): Promise<unknown> => {
  const handler = requestHandlers.get(name);
  if (handler) return handler(payload, window);
  const listeners = noticeListeners.get(name);
  if (!listeners) throw new Error(`Nothing handles the message ${name}`);
  for (const listener of listeners) listener(payload, window);
  return undefined;
};
