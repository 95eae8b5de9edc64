import { DeviceFailure, type DeviceFault, NO_LONGER_CONNECTED, type UsbActions } from '../protocol';
import { DeviceConnection } from './deviceConnection';
import { DeviceList } from './deviceList';

/** Other programs get the device when we have not used it for so long. */
const IDLE_MS = 1000;

/** USB through a library that works beside the system's own drivers, on macOS and Linux. */
export const libusbActions = (): UsbActions => {
  let isUnavailable = false;
  const list = import('usb')
    .then(({ getDeviceList }) => {
      // The library loads even where it can't work.
      getDeviceList();
      return new DeviceList(getDeviceList);
    })
    .catch((error: Error) => {
      console.error('USB is unavailable:', error);
      isUnavailable = true;
      return new DeviceList(() => []);
    });
  let connection: DeviceConnection | null = null;
  let closed: Promise<void> | undefined;
  let idle: NodeJS.Timeout | undefined;

  const disconnect = (): Promise<void> | undefined => {
    if (connection) closed = connection.close();
    connection = null;
    return closed;
  };

  /** Works with the device while it is connected; what fails may have left it in any state, so begin anew. */
  const use = async <T>(id: string, work: (device: DeviceConnection) => Promise<T>): Promise<T> => {
    clearTimeout(idle);
    if (connection?.id !== id) await disconnect();
    try {
      connection ??= new DeviceConnection(id, (await list).device(id));
      return await work(connection);
    } catch (error) {
      await disconnect();
      throw explained(error as Error);
    } finally {
      idle = setTimeout(disconnect, IDLE_MS);
    }
  };

  return {
    findFault: async () => {
      const { isRefused } = await list;
      if (isUnavailable) return 'unavailable';
      return isRefused ? 'refused' : null;
    },
    findByVendorIdPromise: async (vid) => (await list).ofVendor(vid),
    write: (device, bytes, options) =>
      use(device.id, (connection) =>
        connection.write(options?.interfaceId ?? device.interfaceId, bytes, options?.batchSize),
      ),
    read: (device, options) =>
      use(device.id, (connection) => connection.read(options?.interfaceId ?? device.interfaceId)),
  };
};

const explanations: readonly [RegExp, string, DeviceFault][] = [
  [/NO_DEVICE|NOT_FOUND/, NO_LONGER_CONNECTED, 'gone'],
  [/BUSY/, 'Another program is using the printer', 'inUse'],
  [/ACCESS/, 'This user may not use the printer over USB', 'other'],
  [/STALL|PIPE/, 'The printer refused the data', 'other'],
  [/^/, 'The printer can not be reached over USB', 'other'],
];

/** What the user reads when a job fails; the log has the library's own words. */
const explained = (error: Error): DeviceFailure => {
  console.warn(error.message);
  const [, text, fault] = explanations.find(([pattern]) => pattern.test(error.message))!;
  return new DeviceFailure(text, error instanceof DeviceFailure ? error.fault : fault, { cause: error });
};
