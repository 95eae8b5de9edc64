import { KeptMap } from '../../desktop/main/keptMap';
import type { TransferOptions } from './protocol';

/** A label of which a device has a part, and of which it expects the rest. */
export interface LabelUnderWay {
  readonly length: number;
  readonly options: TransferOptions;
}

/** Labels on their way into devices, by device. They outlive the program, which may end while a printer stands still. */
export class LabelsUnderWay {
  private readonly labels: KeptMap<LabelUnderWay>;

  constructor(path?: string) {
    this.labels = new KeptMap(path);
  }

  get(deviceId: string): LabelUnderWay | null {
    return this.labels.get(deviceId) ?? null;
  }

  set(deviceId: string, label: LabelUnderWay | null): void {
    if (this.get(deviceId) === label) return;
    if (label) this.labels.set(deviceId, label);
    else this.labels.delete(deviceId);
    this.labels.keep();
  }
}
