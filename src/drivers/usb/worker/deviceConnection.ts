import type { Device, Endpoint, InEndpoint, Interface, OutEndpoint } from 'usb';
import { DeviceFailure } from '../protocol';
import { readReply } from './readReply';

const PRINTER_CLASS = 7;
/** Longer than any status, and a multiple of every packet size. */
const READ_BYTES = 4096;

/** An open device. Its interfaces are ours alone until it is closed. */
export class DeviceConnection {
  private readonly claimed = new Map<number, Interface>();

  constructor(
    readonly id: string,
    private readonly device: Device,
  ) {
    device.open();
    // Only Linux has drivers that hold printers; other systems refuse the question.
    if (process.platform === 'linux') device.setAutoDetachKernelDriver(true);
  }

  async write(interfaceId: number, bytes: Uint8Array, batchSize?: number | null): Promise<void> {
    const endpoint = this.endpoint(interfaceId, 'out') as OutEndpoint | undefined;
    if (!endpoint) throw new Error('NOT_FOUND');
    const size = batchSize || bytes.length;
    for (let start = 0; start < bytes.length; start += size)
      await send(endpoint, Buffer.from(bytes.subarray(start, start + size))).catch((error: Error) => {
        // A transfer that could not even begin took nothing along.
        if (start === 0 && error.message.includes('ERROR_NO_DEVICE')) throw error;
        throw new DeviceFailure(error.message, 'cutOff', { cause: error });
      });
  }

  async read(interfaceId: number): Promise<Uint8Array> {
    const endpoint = this.endpoint(interfaceId, 'in') as InEndpoint | undefined;
    return endpoint ? readReply((timeoutMs) => receive(endpoint, timeoutMs)) : Buffer.alloc(0);
  }

  async close(): Promise<void> {
    for (const claimed of this.claimed.values()) await claimed.releaseAsync().catch(() => {});
    this.device.close();
  }

  private endpoint(interfaceId: number, direction: 'in' | 'out') {
    return this.claim(interfaceId).endpoints.find((endpoint) => endpoint.direction === direction);
  }

  private claim(interfaceId: number): Interface {
    const known = this.claimed.get(interfaceId);
    if (known) return known;
    const found = this.device.interface(interfaceId);
    found.claim();
    this.claimed.set(interfaceId, found);
    return found;
  }
}

/** The number of the interface that prints; the device must be open. */
export const printerInterface = ({ interfaces = [] }: Device): number =>
  interfaces.find(({ descriptor }) => descriptor.bInterfaceClass === PRINTER_CLASS)?.interfaceNumber ?? 0;

/** Also asked of devices that can't be opened. What tells nothing of itself may be one. */
export const isPrinter = (device: Device): boolean => {
  try {
    const interfaces = device.configDescriptor?.interfaces.flat();
    return interfaces?.some(({ bInterfaceClass }) => bInterfaceClass === PRINTER_CLASS) ?? true;
  } catch {
    return true;
  }
};

const send = (endpoint: OutEndpoint, bytes: Buffer): Promise<void> =>
  new Promise((resolve, reject) => {
    endpoint.transfer(bytes, (error) => (error ? fail(endpoint, error, reject) : resolve()));
  });

/** Nothing within the time is an empty answer. */
const receive = (endpoint: InEndpoint, timeoutMs: number): Promise<Buffer> =>
  new Promise((resolve, reject) => {
    endpoint.timeout = timeoutMs;
    endpoint.transfer(READ_BYTES, (error, data = Buffer.alloc(0)) => {
      if (!error || error.message.includes('TIMED_OUT')) resolve(data);
      else fail(endpoint, error, reject);
    });
  });

/** A stalled endpoint takes nothing more until it is cleared. */
const fail = (endpoint: Endpoint, error: Error, reject: (error: Error) => void): void => {
  if (error.message.includes('STALL')) endpoint.clearHalt(() => reject(error));
  else reject(error);
};
