import { SIGN_OF_LIFE_MS } from '../types';
import { callDesktop } from './calls';
import { onMainMessage } from './channel';
import { showDialog } from './dialogs/dialogs';
import { keepFiles } from './files';
import { keepBrowserKeysAway } from './keys';
import { drawMenuBar, isEditingText, openEditMenu } from './menuBar';

/** Makes the page behave as a window of an application, not as a page of a browser. Call it first. */
export const startDesktopPage = (): void => {
  // The main process calls these in the name of the user.
  Object.assign(globalThis, { desktopPage: { chooseFiles, expectPaste, pastedFiles } });
  onMainMessage('desktop:title', (title) => {
    // Also the same title written again ends the browser's step of undo in a field that is being typed into.
    if (document.title !== title) document.title = title as string;
  });
  onMainMessage('desktop:menu', (menu) => drawMenuBar(menu as Parameters<typeof drawMenuBar>[0]));
  onMainMessage('desktop:dialog', (dialog) => showDialog(dialog as Parameters<typeof showDialog>[0]));

  ignoreStrayDrops();
  keepDocument();
  keepEntriesAway();
  keepBrowserKeysAway();
  reportPlace();
  void callDesktop('ready', {}, workArea());
  setInterval(() => void callDesktop('heard'), SIGN_OF_LIFE_MS);
};

/** The browser would open a file that is dropped where nothing takes it. */
const ignoreStrayDrops = (): void => {
  addEventListener('dragover', (event) => {
    if (event.defaultPrevented) return;
    event.preventDefault();
    if (event.dataTransfer) event.dataTransfer.dropEffect = 'none';
  });
  addEventListener('drop', (event) => event.preventDefault());
};

/** Nothing replaces the page; links to elsewhere open in the user's own browser. */
const keepDocument = (): void => {
  addEventListener('beforeunload', (event) => event.preventDefault());
  navigation.addEventListener('navigate', (event) => {
    if (!event.destination.sameDocument) event.preventDefault();
  });
  // Before the popups, which keep clicks to themselves.
  addEventListener(
    'click',
    (event) => {
      const link = event.composedPath().find((target) => target instanceof HTMLAnchorElement);
      if (!link?.href || new URL(link.href).origin === location.origin) return;
      event.preventDefault();
      void callDesktop('openExternal', { address: link.href });
    },
    true,
  );
  addEventListener('contextmenu', (event) => {
    event.preventDefault();
    if (isEditingText()) openEditMenu(event.clientX, event.clientY);
  });
};

/** The browser would lay a list of what was typed before over whatever stands below a field. */
const keepEntriesAway = (): void =>
  addEventListener('focusin', ({ target }) => {
    if (target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement)
      target.autocomplete = 'off';
  });

/** The part of this window's display that windows may take. */
const workArea = (): string => {
  const { availLeft: x, availTop: y, availWidth: width, availHeight: height } = screen as ScreenPart;
  return JSON.stringify({ x, y, width, height });
};

/** Every browser that shows our windows knows where a display begins; the standard does not. */
type ScreenPart = Screen & { readonly availLeft: number; readonly availTop: number };

/** Tells the main process where the window stands and when the user turns to it. There is no event for moves. */
const reportPlace = (): void => {
  const place = () => [screenX, screenY, outerWidth, outerHeight].join();
  let reported = place();
  const report = () => {
    if (place() === reported) return;
    reported = place();
    void callDesktop('moved', {}, workArea());
  };
  let timer = 0;
  addEventListener('resize', () => {
    clearTimeout(timer);
    timer = window.setTimeout(report, 150);
  });
  setInterval(report, 500);
  addEventListener('focus', () => void callDesktop('focus'));
};

interface KeptFiles {
  readonly number: number;
  readonly count: number;
}

/** Opens the system's dialog for files. */
const chooseFiles = ({ accept, multiple }: { accept: string; multiple: boolean }): Promise<KeptFiles> =>
  new Promise((resolve) => {
    const input = Object.assign(document.createElement('input'), { type: 'file', accept, multiple });
    input.addEventListener('change', () => resolve(keepFiles([...(input.files ?? [])])));
    input.addEventListener('cancel', () => resolve(keepFiles([])));
    input.click();
  });

let pasted: Promise<KeptFiles> | undefined;

/** Listens for the paste that the main process is about to carry out. No one else hears of it. */
const expectPaste = (): void => {
  pasted = new Promise((resolve) => {
    const take = (event: ClipboardEvent | null) => {
      event?.preventDefault();
      event?.stopImmediatePropagation();
      removeEventListener('paste', take, true);
      clearTimeout(timer);
      // A copied picture comes as a file, too, but lies nowhere.
      resolve(keepFiles([...(event?.clipboardData?.files ?? [])]));
    };
    const timer = setTimeout(take, 500, null);
    addEventListener('paste', take, true);
  });
};

const pastedFiles = (): Promise<KeptFiles> | undefined => pasted;
