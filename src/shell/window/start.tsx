/*
 * Brings up a window in a fixed order: the desktop side and the error handlers first, then, once
 * the screens have loaded, a store that the message handlers and the page share. The handlers are
 * in place before the states are requested, so the answers find someone to take them.
 */
import type { ComponentType } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { startDesktopPage } from '../../desktop/window/start';
import { getVersionReadable } from '../../lib/identity';
import { request } from '../../messages/window/messages';
import { getStore, type Store } from '../../model/store';
import { formReducer } from '../../widgets/form/formReducer';
import { followDroppedFiles } from './droppedFiles';
import { installErrorHandlers } from './errorHandler';
import { installHandlers, type MessageHandlers } from './installHandlers';
import { Root } from './Root';

interface Screens {
  readonly Page: ComponentType;
  readonly handlers: (store: Store) => MessageHandlers;
}

/** Shows a window as soon as its screens are loaded. */
export const start = async (screens: Promise<Screens>): Promise<void> => {
  startDesktopPage();
  console.info(`Starting renderer process ${getVersionReadable()}`);
  installErrorHandlers();
  followDroppedFiles();

  const { Page, handlers } = await screens;
  const store = getStore({ form: formReducer, frozen: import.meta.env.DEV });
  installHandlers(handlers(store));
  // Answers come after this task, and find the page with its canvases in place.
  void request('loadStates');
  // React would put off the first render to a later task; flushSync finishes it within this one,
  // ahead of the answers.
  flushSync(() =>
    createRoot(document.getElementById('root')!).render(
      <Root store={store}>
        <Page />
      </Root>,
    ),
  );
};
