import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import type { TransferOptions } from './protocol';

/** A label of which a device has a part, and of which it expects the rest. */
export interface LabelUnderWay {
  readonly length: number;
  readonly options: TransferOptions;
}

/** Labels on their way into devices, by device. They outlive the program, which may end while a printer stands still. */
export class LabelsUnderWay {
  private readonly labels = new Map<string, LabelUnderWay>();

  constructor(private readonly path?: string) {
    if (!path) return;
    try {
      for (const [id, label] of Object.entries(JSON.parse(readFileSync(path, 'utf8'))))
        this.labels.set(id, label as LabelUnderWay);
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'ENOENT') console.warn(`LabelsUnderWay: ${error}`);
    }
  }

  get(deviceId: string): LabelUnderWay | null {
    return this.labels.get(deviceId) ?? null;
  }

  set(deviceId: string, label: LabelUnderWay | null): void {
    if (this.get(deviceId) === label) return;
    if (label) this.labels.set(deviceId, label);
    else this.labels.delete(deviceId);
    if (!this.path) return;
    try {
      writeFileSync(`${this.path}.new`, JSON.stringify(Object.fromEntries(this.labels)));
      renameSync(`${this.path}.new`, this.path);
    } catch (error) {
      console.warn(`LabelsUnderWay: ${error}`);
    }
  }
}
