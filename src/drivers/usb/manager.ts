import type { UsbTransport } from '../contract';
import { LabelsUnderWay } from './labelsUnderWay';
import { ENUMERATION_ID, type UsbAction, type UsbArguments, type UsbResult } from './protocol';
import { USBProcessMain } from './workerClient';

/**
 * All USB traffic of the application: one worker process for each device, so that a device that hangs blocks
 * nothing but itself, and one that lists devices. A device's id is its serial here.
 */
export class USBManager implements UsbTransport {
  private static instance: USBManager | null = null;
  static getInstance(): USBManager {
    USBManager.instance ??= new USBManager();
    return USBManager.instance;
  }

  private readonly processes = new Map<string, USBProcessMain>();
  /** Those whose worker was ended. They start one again when their device is needed. */
  private readonly terminated = new Map<string, USBProcessMain>();
  private readonly notRespondingDevices = new Set<string>();
  private globalPrewarmPromise: Promise<void> | null = null;
  private shutdown: Promise<void> | null = null;
  private labels = new LabelsUnderWay();
  private onTimeout: ((deviceId: string) => void) | null = null;
  private onSettled: ((deviceId: string) => void) | null = null;

  /** `path`: where labels that the program's end cuts off are noted for its next start. Called before the first search. */
  noteLabels(path: string): void {
    this.labels = new LabelsUnderWay(path);
  }

  setTimeoutCallback(callback: (deviceId: string) => void): void {
    this.onTimeout = callback;
  }

  setSettledCallback(callback: (deviceId: string) => void): void {
    this.onSettled = callback;
  }

  isDeviceResponding(deviceId: string): boolean | null {
    return this.processes.has(deviceId) ? !this.notRespondingDevices.has(deviceId) : null;
  }

  getNonRespondingDevices(): ReadonlySet<string> {
    return new Set(this.notRespondingDevices);
  }

  /** Calls for one device are served one at a time, in the order in which they are made. */
  async call<A extends UsbAction>(deviceId: string, action: A, args: UsbArguments<A>): Promise<UsbResult<A>> {
    return this.processFor(deviceId, action).call(action, args);
  }

  /** A call that may take as long as it needs; resetting the device and ending the program wait for it. */
  async callUndisturbed<A extends UsbAction>(
    deviceId: string,
    action: A,
    args: UsbArguments<A>,
  ): Promise<UsbResult<A>> {
    return this.processFor(deviceId, action).callUndisturbed(action, args);
  }

  /** Starts the worker that lists devices before anybody waits for it. */
  prewarmGlobalWorker(): Promise<void> {
    this.globalPrewarmPromise ??= this.call(ENUMERATION_ID, 'findByVendorIdPromise', [-1]).then(
      () => console.info('USBManager prewarmGlobalWorker completed'),
      (error: Error) => console.warn(`USBManager prewarmGlobalWorker failed: ${error.message}`),
    );
    return this.globalPrewarmPromise;
  }

  terminateProcess(deviceId: string): void {
    const process = this.processes.get(deviceId);
    if (!process) {
      console.warn(`Attempted to terminate non-existent USB process for device ${deviceId}`);
      return;
    }
    if (process.undisturbed) {
      process.undisturbed.then(() => this.terminateProcess(deviceId));
      return;
    }
    this.processes.delete(deviceId);
    this.terminated.set(deviceId, process);
    this.notRespondingDevices.delete(deviceId);
    process.stop();
  }

  stopAllProcesses(): void {
    console.info(`Stopping ${this.processes.size} USB worker processes via USBManager`);
    for (const deviceId of [...this.processes.keys()]) this.terminateProcess(deviceId);
  }

  /** Ends all workers for good, hung ones too; later calls join the first. */
  shutdownAllProcesses(timeoutMs?: number): Promise<void> {
    this.shutdown ??= this.endAll(timeoutMs);
    return this.shutdown;
  }

  private async endAll(timeoutMs?: number): Promise<void> {
    const all = [...this.processes.values(), ...this.terminated.values()];
    console.info(`USBManager.shutdownAllProcesses: ending ${all.length} worker(s)`);
    await Promise.all(all.map((process) => process.stopGracefully(timeoutMs)));
    console.info('USBManager.shutdownAllProcesses: all workers terminated');
  }

  private processFor(deviceId: string, action: UsbAction): USBProcessMain {
    if (this.shutdown)
      throw new Error(
        `USBManager is shutting down \u2013 call to "${action}" for device ${deviceId} rejected`,
      );
    const known = this.processes.get(deviceId);
    if (known) return known;
    const process =
      this.terminated.get(deviceId) ??
      new USBProcessMain(
        deviceId,
        {
          onTimeout: () => this.markNotResponding(deviceId),
          onSettled: () => this.markResponding(deviceId),
        },
        this.labels,
      );
    this.terminated.delete(deviceId);
    this.processes.set(deviceId, process);
    return process;
  }

  private markNotResponding(deviceId: string): void {
    this.notRespondingDevices.add(deviceId);
    this.onTimeout?.(deviceId);
  }

  private markResponding(deviceId: string): void {
    if (!this.notRespondingDevices.delete(deviceId)) return;
    console.info(
      `Device ${deviceId} recovered, ${this.notRespondingDevices.size} non-responding devices remain`,
    );
    this.onSettled?.(deviceId);
  }
}
