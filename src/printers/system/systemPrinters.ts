import { wait } from '../../lib/promises';
import { PRINTER_SOURCE_SYSTEM } from '../../model/constants';
import type { FinishedDocument, PrinterDrivers, TargetPrinter, TargetPrinters } from '../groups';

/** The print system of one kind of computer. */
export interface PrintSystem {
  /** How often to look for printers. */
  readonly pollMs: number;
  getPrinters(): Promise<readonly TargetPrinter[]>;
  /** Lets go of what was read of the printers once. */
  forget?(): void;
  /** Resolves when the system has taken the job. */
  print(id: string, document: FinishedDocument): Promise<void>;
  readonly drivers?: PrinterDrivers;
}

/** The printers that are set up on this computer. */
export class SystemPrinters implements TargetPrinters {
  readonly kind = 'system';
  readonly setting = PRINTER_SOURCE_SYSTEM;
  readonly sources = [];
  private printers: readonly TargetPrinter[] = [];
  /** Changes when they are switched off or on. */
  private round: symbol | null = null;
  private failure = '';

  constructor(private readonly system: PrintSystem) {}

  get drivers(): PrinterDrivers | undefined {
    return this.system.drivers;
  }

  onSwitch(isOn: boolean): void {
    this.round = null;
    this.printers = [];
    this.system.forget?.();
    if (isOn) void this.look();
  }

  list(): readonly TargetPrinter[] {
    return this.printers;
  }

  print(id: string, document: FinishedDocument): Promise<void> {
    return this.system.print(id, document);
  }

  private async look(): Promise<void> {
    const round = Symbol();
    this.round = round;
    while (this.round === round) {
      const printers = await this.find();
      if (this.round === round) this.printers = printers;
      await wait(this.system.pollMs);
    }
  }

  private async find(): Promise<readonly TargetPrinter[]> {
    try {
      const printers = await this.system.getPrinters();
      this.failure = '';
      return printers;
    } catch (error) {
      const { message } = error as Error;
      // Many computers have no print system: that is worth one line.
      if (message !== this.failure) console.info(`SystemPrinters: ${message}`);
      this.failure = message;
      return [];
    }
  }
}
