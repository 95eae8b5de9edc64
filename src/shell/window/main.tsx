import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { startDesktopPage } from '../../desktop/window/start';
import { getVersionReadable } from '../../lib/identity';
import { request } from '../../messages/window/messages';
import { getStore } from '../../model/store';
import { formReducer } from '../../widgets/form/formReducer';
import { takeTypedNumbers } from '../../widgets/typedNumbers';
import { followDroppedFiles } from './droppedFiles';
import { installErrorHandlers } from './errorHandler';
import { installHandlers } from './installHandlers';
import { Root } from './Root';

startDesktopPage();
console.info(`Starting renderer process ${getVersionReadable()}`);
installErrorHandlers();
followDroppedFiles();
takeTypedNumbers();
// Buttons would be without their words at first.
void document.fonts.load('600 1em "Source Sans Pro"');

// Each kind of window loads only what it shows: the canvas library alone takes longer than all of Home.
const isHome = location.hash === '#/home';
const { Page, handlers } = await (isHome ? import('./homeWindow') : import('./designWindow'));

const store = getStore({ form: formReducer, frozen: import.meta.env.DEV });
installHandlers(handlers(store));
// Answers come after this task, and find the page with its canvases in place.
void request('loadStates');
flushSync(() =>
  createRoot(document.getElementById('root')!).render(
    <Root store={store}>
      <Page />
    </Root>,
  ),
);
