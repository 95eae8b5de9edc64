import type { Store } from '../../../model/store';
import { RendererCommander } from '../../../remote/window/RendererCommander';
import type { MessageHandlers } from '../installHandlers';

/** What other programs ask of the window. */
export const remoteHandlers = (store: Store): MessageHandlers => {
  const commander = new RendererCommander(store);
  return {
    remoteCommand: (command) => commander.handleCommandPayload(command),
  };
};
