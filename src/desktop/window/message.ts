import { onMainMessage } from './channel';
import { startDesktopPage } from './start';

// The page of a window that shows one message, while no other window is there to show it.

document.documentElement.className = 'own-window';
for (const [name, weight] of [
  ['Regular', '400'],
  ['SemiBold', '600'],
]) {
  const font = `url(/fonts/google/SourceSansPro/SourceSansPro-${name}.ttf)`;
  document.fonts.add(new FontFace('Source Sans Pro', font, { weight }));
}
onMainMessage('desktop:dialog', () => {
  document.title = 'Tavrel';
});
startDesktopPage();
