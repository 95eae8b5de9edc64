import { SUPPORT_EMAIL } from '../../lib/identity';
import { request } from '../../messages/window/messages';

/** Shows an error box and waits until the user has closed it. */
export const showErrorBox = (title: string, content: string): Promise<void> =>
  request('errorBox', { title, content });

export const showNotSavedBox = (): Promise<void> =>
  showErrorBox(
    'Oops, Sorry!',
    `This design could not be saved. This is likely a bug. Please click the menu: View > Show Logs and email the log files to ${SUPPORT_EMAIL}. We will recover your design.`,
  );

/** Closes the window without asking about unsaved changes. */
export const forceCloseWindow = async ({ showHome = false } = {}): Promise<null> => {
  if (showHome) await request('showHome');
  await request('windowMeta', { unsaved: false });
  await request('closeWindow');
  return null;
};
