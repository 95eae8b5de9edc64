import { type FileHandle, open } from 'node:fs/promises';
import { wait } from '../../../lib/promises';
import { DeviceFailure, NO_LONGER_CONNECTED, type UsbActions } from '../protocol';
import { readReply } from './readReply';
import { windowsDevices } from './windowsDevices';

const READ_AGAIN_MS = 5;
const READ_BYTES = 4096;

/** USB on Windows, where printers belong to the system's own driver: it lets us write and read them like files. */
export const windowsActions = (): UsbActions => {
  const devices = windowsDevices();
  const ports = new Map<string, PrinterPort>();

  const use = async <T>(path: string, work: (port: PrinterPort) => Promise<T>): Promise<T> => {
    const port = ports.get(path) ?? new PrinterPort(path);
    ports.set(path, port);
    try {
      return await work(port);
    } catch (error) {
      ports.delete(path);
      port.close();
      const fault = error instanceof DeviceFailure ? error.fault : 'gone';
      throw new DeviceFailure(NO_LONGER_CONNECTED, fault, { cause: error });
    }
  };

  return {
    findFault: async () => null,
    findByVendorIdPromise: async (vid) => (await devices()).filter((device) => device.vid === vid),
    write: (device, bytes, options) => use(device.id, (port) => port.write(bytes, options?.batchSize)),
    read: (device) => use(device.id, (port) => port.read()),
  };
};

/** A printer's path, opened twice: a read that waits for the printer holds up all else on its handle. */
export class PrinterPort {
  private writer: Promise<FileHandle> | null = null;
  private reader: Promise<FileHandle> | null = null;
  private waitingRead: Promise<Buffer> | null = null;

  constructor(private readonly path: string) {}

  async write(bytes: Uint8Array, batchSize?: number | null): Promise<void> {
    this.writer ??= open(this.path, 'r+');
    const file = await this.writer;
    const size = batchSize || bytes.length;
    for (let start = 0; start < bytes.length; start += size)
      await file.writeFile(bytes.subarray(start, start + size)).catch((error: Error) => {
        throw new DeviceFailure(error.message, 'cutOff', { cause: error });
      });
  }

  read(): Promise<Uint8Array> {
    return readReply((timeoutMs) => this.readPart(timeoutMs));
  }

  close(): void {
    for (const file of [this.writer, this.reader]) file?.then((open) => open.close()).catch(() => {});
  }

  /** Windows may answer at once that there is nothing yet, or wait for the printer. */
  private async readPart(timeoutMs: number): Promise<Uint8Array> {
    for (const end = Date.now() + timeoutMs; Date.now() < end; await wait(READ_AGAIN_MS)) {
      // A read can't be taken back: what comes too late is the next one's answer.
      this.waitingRead ??= this.readOnce();
      const late = wait(end - Date.now()).then(() => null);
      const data = await Promise.race([this.waitingRead, late]);
      if (data === null) break;
      this.waitingRead = null;
      if (data.length > 0) return data;
    }
    return Buffer.alloc(0);
  }

  private async readOnce(): Promise<Buffer> {
    this.reader ??= open(this.path, 'r+');
    const { buffer, bytesRead } = await (await this.reader).read(Buffer.alloc(READ_BYTES));
    return buffer.subarray(0, bytesRead);
  }
}
