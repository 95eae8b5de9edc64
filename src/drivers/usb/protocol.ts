import type { UsbDeviceRecord } from './deviceRecord';

/** The worker that lists devices. Every other one serves the device whose serial is its id. */
export const ENUMERATION_ID = 'global';

/**
 * What a printer takes in place of the rest of a label that was cut off. Without it, the next label would fill the
 * picture of that one.
 */
export interface LabelRest {
  /** Repeated until any picture is full. It means nothing outside of one. */
  readonly filler: string;
  /** Drops the label, or feeds it where it is half printed; the next label may do that itself. */
  readonly end?: string;
}

export interface TransferOptions {
  /** The most bytes of one transfer; null sends all at once. */
  readonly batchSize?: number | null;
  /** Null talks to the interface that the device's record names. */
  readonly interfaceId?: number | null;
  /** Given with the picture of a label. */
  readonly rest?: LabelRest;
}

/** Why printers are missing: USB can't be used at all, or this user may not use a printer that is attached. */
export type UsbFault = 'unavailable' | 'refused';

/** What a worker process does for the main process. */
export interface UsbActions {
  findFault(): Promise<UsbFault | null>;
  /** The attached devices of a vendor; none when USB can't be used. */
  findByVendorIdPromise(vid: number): Promise<readonly UsbDeviceRecord[]>;
  /** Ends once the device has taken all bytes. */
  write(device: UsbDeviceRecord, bytes: Uint8Array, options: TransferOptions | null): Promise<void>;
  /** What the device sent, possibly nothing. */
  read(device: UsbDeviceRecord, options: TransferOptions | null): Promise<Uint8Array>;
}

export type UsbAction = keyof UsbActions;
export type UsbArguments<A extends UsbAction> = Parameters<UsbActions[A]>;
export type UsbResult<A extends UsbAction> = Awaited<ReturnType<UsbActions[A]>>;

export interface UsbWorkerRequest {
  readonly id: string;
  readonly action: UsbAction;
  readonly args: readonly unknown[];
}

export interface UsbWorkerReply {
  readonly id: string;
  readonly result?: unknown;
  readonly error?: string | null;
  readonly fault?: DeviceFault;
}

/** gone: no longer connected; inUse: another program has it; cutOff: it may have taken a part of what was written. */
export type DeviceFault = 'gone' | 'inUse' | 'cutOff' | 'other';

/** Why a device did not do what it was asked, in words for the user. */
export class DeviceFailure extends Error {
  constructor(
    message: string,
    readonly fault: DeviceFault,
    options?: ErrorOptions,
  ) {
    super(message, options);
  }
}

export const NO_LONGER_CONNECTED = 'The printer is no longer connected';
