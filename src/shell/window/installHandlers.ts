import type { NoticesToWindow, NoticeToWindowName } from '../../messages/toWindow';
import { onMessage } from '../../messages/window/messages';

/** What a window does with the messages of the main process. */
export type MessageHandlers = {
  readonly [N in NoticeToWindowName]?: (payload: NoticesToWindow[N]) => unknown;
};

/** Installs the handlers for as long as the page lives. Their failures are logged and go no further. */
export const installHandlers = (handlers: MessageHandlers): void => {
  for (const [name, handler] of Object.entries(handlers) as [
    NoticeToWindowName,
    (payload: unknown) => unknown,
  ][])
    onMessage(name, async (payload) => {
      try {
        await handler(payload);
      } catch (error) {
        console.error(`Message ${name}:`, error);
      }
    });
};
