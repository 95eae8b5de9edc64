/*
 * Puts the functions of the window side on the global desktop, where code outside this module can
 * call them, and gathers the paths of files dropped on #target in desktop.dropped. It finishes
 * once main has answered a first call.
 */
import { callMain } from '../../src/desktop/window/channel';
import {
  readClipboardPicture,
  readClipboardText,
  writeClipboardText,
} from '../../src/desktop/window/clipboard';
import * as files from '../../src/desktop/window/files';
import { startDesktopPage } from '../../src/desktop/window/start';

startDesktopPage();

const page = {
  callMain,
  files,
  readClipboardPicture,
  readClipboardText,
  /** As another program does. */
  writeClipboardPicture: (png: Blob) => navigator.clipboard.write([new ClipboardItem({ 'image/png': png })]),
  writeClipboardText,
  dropped: [] as string[],
};

declare global {
  var desktop: typeof page;
  /** What the last call that a test did not wait for gives. */
  var result: unknown;
}
globalThis.desktop = page;

const target = document.querySelector<HTMLElement>('#target');
// An element takes no drop unless dragover is cancelled, so the handler below would never run.
target?.addEventListener('dragover', (event) => event.preventDefault());
target?.addEventListener('drop', async ({ dataTransfer }) => {
  page.dropped.push(...(await files.filePaths([...(dataTransfer?.files ?? [])])));
});
await callMain('events', []);
