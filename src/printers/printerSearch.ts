import type { PrinterSource, UsbTransport } from '../drivers/contract';
import { deviceOfSerial } from '../drivers/usb/deviceRecord';
import { wait } from '../lib/promises';
import type { PrinterRecord } from '../model/records';
import type { ManagedPrinters } from './groups';

const RESPONSE_CHECK_MS = 3000;

interface SearchEvents {
  /** A USB device stopped responding or answers again. */
  readonly onResponseChange: () => void;
  /** The name of the family whose search fails, "USB" for several; null when all is well again. Told once. */
  readonly onFailure: (name: string | null) => void;
}

/** Searches all printer sources. While a USB device does not respond, it asks none: the last complete list stands. */
export class PrinterSearch {
  private readonly transport: UsbTransport | undefined;
  private readonly switchedOff = new Set<ManagedPrinters>();
  private lastCompleteList: readonly PrinterRecord[] | null = null;
  private failure: string | null = null;
  private readonly serials = new Map<string, string>();

  constructor(
    private readonly groups: readonly ManagedPrinters[],
    private readonly events: SearchEvents,
  ) {
    const transport = groups.find((group) => group.transport)?.transport;
    this.transport = transport;
    transport?.setTimeoutCallback(events.onResponseChange);
    transport?.setSettledCallback(events.onResponseChange);
  }

  switchGroup(setting: string, isOn: boolean): void {
    const group = this.groups.find((one) => one.setting === setting);
    if (!group) {
      console.warn(`PrinterManager unknown source ${setting}`);
      return;
    }
    if (isOn) this.switchedOff.delete(group);
    else this.switchedOff.add(group);
    group.onSwitch?.(isOn);
    if (!isOn) group.transport?.stopAllProcesses();
  }

  /** Gives up what the printer's device was asked, so that it can be asked anew. */
  reset(id: string): void {
    const serial = this.serials.get(id);
    if (!serial) {
      console.error(`resetPrinter: No deviceId found for printerId ${id}`);
      return;
    }
    this.transport?.terminateProcess(serial);
    this.events.onResponseChange();
  }

  /** In the order of their groups. Never rejects. */
  async all(): Promise<readonly PrinterRecord[]> {
    if (this.isHalted && this.lastCompleteList) return this.lastCompleteList;
    try {
      return await this.search();
    } catch (error) {
      console.error('PrinterSearch', error);
      return this.lastCompleteList ?? [];
    }
  }

  /** Where a printer with this id can be found. */
  sourcesFor(id: string): readonly PrinterSource[] {
    const sources = this.sources();
    const own = sources.find(({ idPrefixes }) => idPrefixes.includes(id));
    return own ? [own] : sources;
  }

  /** The same for printers that share a device, such as the rolls of a twin printer. */
  deviceOf(id: string): string {
    return deviceOfSerial(this.serialOf(id));
  }

  isNotResponding(id: string): boolean {
    return this.transport?.isDeviceResponding(this.serialOf(id)) === false;
  }

  /** Until the device answers again, the user resets it or switches USB printers off. */
  async waitWhileNotResponding(id: string): Promise<void> {
    const isKnown = this.lastCompleteList?.some((printer) => printer.id === id);
    while (isKnown && this.isNotResponding(id)) await wait(RESPONSE_CHECK_MS);
  }

  private get isHalted(): boolean {
    return (this.transport?.getNonRespondingDevices().size ?? 0) > 0;
  }

  private serialOf(id: string): string {
    return this.serials.get(id) ?? id.slice(id.lastIndexOf('-') + 1);
  }

  private sources(): readonly PrinterSource[] {
    return this.groups.filter((group) => !this.switchedOff.has(group)).flatMap(({ sources }) => sources);
  }

  private async search(): Promise<readonly PrinterRecord[]> {
    const failed: string[] = [];
    const searches = this.sources().map(async (source) => {
      try {
        return await source.printers();
      } catch (error) {
        // Beside a device that does not respond, that is no news.
        if (this.isHalted) return [];
        console.error(`Search for ${source.name} printers failed:`, error);
        failed.push(source.name);
        return [];
      }
    });
    const printers = (await Promise.all(searches)).flat();
    this.tellFailure(failed);
    for (const { id, nativeDevice } of printers) if (nativeDevice) this.serials.set(id, nativeDevice.serial);
    const records = printers.map((printer) => printer.toRecord());
    if (this.isHalted) return this.lastCompleteList ?? records;
    if (failed.length === 0) this.lastCompleteList = records;
    return records;
  }

  private tellFailure(names: readonly string[]): void {
    const failure = names.length > 1 ? 'USB' : (names[0] ?? null);
    if (failure === this.failure) return;
    this.failure = failure;
    this.events.onFailure(failure);
  }
}
