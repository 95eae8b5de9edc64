import { isHeadless } from '../../desktop/main/browser';
import { findUsbFault } from '../../drivers/usb/access';
import { SUPPORT_EMAIL } from '../../lib/identity';
import { type MainContext, showErrorBox } from './mainContext';
import { openLogFolder } from './systemRequests';

let available = true;

/** Whether USB printers can be used at all. Taken for granted until a look has shown otherwise. */
export const usbAvailable = (): boolean => available;

/** Finds out whether USB can be used, and tells every window; nobody has to wait for it. */
export const checkUsb = async (context: MainContext): Promise<void> => {
  try {
    available = (await findUsbFault()) !== 'unavailable';
  } catch (error) {
    console.warn(`checkUsb: ${(error as Error).message}`);
    return;
  }
  context.windowManager.sendAll('usbAvailability', available);
  if (available) return;
  // The box stands in front of the first window, not behind it.
  await context.windowManager.whenSettled();
  await showErrorBox(
    context,
    'USB Error',
    `Please report this error to ${SUPPORT_EMAIL} and include main.log.`,
  );
  if (!isHeadless(process.argv)) await openLogFolder();
};
