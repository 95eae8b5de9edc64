import { existsSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

/** One simulated USB device. */
export interface SimulatedDevice {
  readonly serial: string;
  /** The socket that it is plugged into; 1 without one. */
  readonly port?: number;
  readonly vid: number;
  readonly pid: number;
  readonly manufacturer?: string;
  readonly product?: string;
  /** How many interfaces it has; they are numbered from 0. */
  readonly interfaces?: number;
  /** What it answers to each transfer, byte for byte as characters. Anything else it takes without a word. */
  readonly answers?: Readonly<Record<string, string>>;
  /**
   * hanging: takes and sends nothing for now; frozen: hangs and blocks its worker process as well; stalled: refuses
   * every transfer; forbidden: the user may not open it; taken: another program has it.
   */
  readonly state?: 'hanging' | 'frozen' | 'stalled' | 'forbidden' | 'taken';
  /** The most bytes that it takes of one transfer before it hangs in the middle of it. */
  readonly room?: number;
}

/** What a device was sent in one transfer. */
export interface Transfer {
  readonly interfaceId: number;
  readonly bytes: Buffer;
}

/** USB devices for a test run. They take the place of the USB library in worker processes that start with `env`. */
export class SimulatedUsb {
  readonly folder = mkdtempSync(join(tmpdir(), 'simulated-usb-'));
  readonly env = {
    NODE_OPTIONS: `--import=${new URL('simulatedLibrary.mjs', import.meta.url)}`,
    SIMULATED_USB: this.folder,
  };

  /** The same where the USB library can't work. */
  readonly envWithoutUsb = { ...this.env, SIMULATED_USB: join(this.folder, 'missing') };

  /** How many bytes of each device's transfers were taken. */
  private readonly taken = new Map<string, number>();

  /** Attaches the device, or changes one with its serial. */
  plugIn(device: SimulatedDevice): void {
    const path = this.path(device.serial);
    rmSync(this.path(device.serial, 'frozen'), { force: true });
    writeFileSync(`${path}.new`, JSON.stringify(device));
    renameSync(`${path}.new`, path);
  }

  unplug(serial: string): void {
    rmSync(this.path(serial));
  }

  /** Whether the device's worker is blocked by now. */
  isFrozen(serial: string): boolean {
    return existsSync(this.path(serial, 'frozen'));
  }

  /** All that the device was sent since the last call, oldest first. */
  takeTransfers(serial: string): readonly Transfer[] {
    const path = this.path(serial, 'written');
    if (!existsSync(path)) return [];
    const from = this.taken.get(serial) ?? 0;
    const written = readFileSync(path).subarray(from);
    // The last line may still be on its way.
    const end = written.lastIndexOf('\n') + 1;
    this.taken.set(serial, from + end);
    const lines = written.toString('latin1', 0, end).split('\n').slice(0, -1);
    return lines.map((line) => {
      const [interfaceId, bytes] = line.split(' ');
      return { interfaceId: Number(interfaceId), bytes: Buffer.from(bytes!, 'base64') };
    });
  }

  remove(): void {
    rmSync(this.folder, { recursive: true, force: true });
  }

  private path(serial: string, extension = 'json'): string {
    return join(this.folder, `${serial}.${extension}`);
  }
}
