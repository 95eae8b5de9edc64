import { onMainMessage } from './channel';
import { startDesktopPage } from './start';

// The page of a window that shows one message, while no other window is there to show it.

onMainMessage('desktop:dialog', () => {
  document.title = 'Tavrel';
});
startDesktopPage();
