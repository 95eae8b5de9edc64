import { SerialQueue } from '../lib/serialQueue';
import {
  DeviceFailure,
  ENUMERATION_ID,
  type UsbActions,
  type UsbWorkerReply,
  type UsbWorkerRequest,
} from './usb/protocol';
import { libusbActions } from './usb/worker/libusb';
import { windowsActions } from './usb/worker/windows';

// Talks to one USB device, or lists the devices, for the main process. What hangs here hangs nothing else.

const deviceId = process.argv[2] ?? ENUMERATION_ID;
process.title = `USB-Worker ${deviceId}`;

const actions: UsbActions = process.platform === 'win32' ? windowsActions() : libusbActions();
const requests = new SerialQueue();

const serve = async ({ id, action, args }: UsbWorkerRequest): Promise<void> => {
  try {
    const run = actions[action] as (...args: readonly unknown[]) => Promise<unknown>;
    process.send?.({ id, result: await run(...args) });
  } catch (error) {
    const { message = String(error) } = error as Error;
    const fault = error instanceof DeviceFailure ? error.fault : 'other';
    const reply: UsbWorkerReply = { id, error: message, fault };
    process.send?.(reply);
  }
};

process.on('message', (request: UsbWorkerRequest) => requests.add(() => serve(request)));
// A main process that was killed leaves no worker behind, not even one that waits for its device.
process.on('disconnect', () => process.exit());
