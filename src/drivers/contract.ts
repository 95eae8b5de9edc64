import type { PrintCommandRecord, PrinterRecord, PrintJobRecord } from '../model/records';

// What every kind of printer offers to the printer manager.

/** Lists the printers of one family. Created once and kept for the life of the process. */
export interface PrinterSource {
  /** Names the family where a failing search is shown to the user. */
  readonly name: string;
  /** How the ids of this source's printers begin. */
  readonly idPrefixes: readonly string[];
  /** The printers found now, as new objects. Rejects only when the search itself fails or takes too long. */
  printers(): Promise<readonly SourcePrinter[]>;
  /** Searches anew; rejects when no printer has the id. */
  get(id: string): Promise<SourcePrinter>;
}

/** One printer as its source found it. */
export interface SourcePrinter {
  /** Unique among all printers, and the same for the same device in every search. */
  readonly id: string;
  readonly name: string;
  readonly dpi: number;
  readonly mfg: string;
  readonly prod: string;
  /** Missing for printers that are no USB device. */
  readonly nativeDevice?: { readonly serial: string };
  /** A record with an `error` text makes every job fail with exactly that text. */
  toRecord(): PrinterRecord;
  /**
   * Settles once the whole job is written; a failure's message is what the user sees. The signal tells that nobody
   * wants the job any more: what waits for its turn may end.
   */
  printJob(job: PrintJobRecord, signal?: AbortSignal, onWait?: OnWait): Promise<unknown>;
  command?(command: PrintCommandRecord): Promise<unknown>;
  /** In place of the record's `error`, where what is wrong doesn't keep every job from printing. */
  errorFor?(job: PrintJobRecord): string | null;
  /** Whether the printer can take this job now, from the status read by the search. */
  isBusy?(job: PrintJobRecord): PrinterBusyResult;
}

/** Nobody knows whether the printer has got the whole job. */
export class ConnectionLost extends Error {}

/** The printer was gone before it had got anything of the job, which can be sent again. */
export class NothingSent extends Error {}

/** The printer can't print the label, however often it is sent. */
export class Unprintable extends Error {}

/** Told why a job waits although nothing is wrong, and null when it goes on. */
export type OnWait = (reason: string | null) => void;

export interface PrinterBusyResult {
  /** Time of the test, in milliseconds since the epoch. */
  readonly ts: number;
  readonly isBusy: boolean;
  /** Jobs that the printer still holds, and the most that it may hold for the next one to be sent. */
  readonly bufferSize: number;
  readonly bufferLimit: number;
  readonly labelsPerSecond: number;
}

/** What the printer manager needs of the transport that talks to USB devices. Devices go by their serial. */
export interface UsbTransport {
  setTimeoutCallback(callback: (serial: string) => void): void;
  /** Called when a device that did not respond answers again. */
  setSettledCallback(callback: (serial: string) => void): void;
  /** null for a device that nothing was sent to yet. */
  isDeviceResponding(serial: string): boolean | null;
  getNonRespondingDevices(): ReadonlySet<string>;
  /** Ends the device's worker process and forgets that it did not respond. */
  terminateProcess(serial: string): void;
  stopAllProcesses(): void;
}
