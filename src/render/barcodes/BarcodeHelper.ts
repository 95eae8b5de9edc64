import type { BarcodeAnswer, BarcodeTask } from './barcodeWorker';

/** A worker that draws barcodes while the page does something else. */
export class BarcodeHelper {
  /** Stays so when the worker fails: it gets nothing more to draw. */
  isBusy = false;
  private worker: Worker | undefined;
  /** False until the first answer: loading the worker takes longer than drawing some labels in the page. */
  private isQuick = false;

  /** Resolves when `take` has had the answer, or when it isn't worth waiting for. */
  async draw(task: BarcodeTask, take: (answer: BarcodeAnswer) => void): Promise<void> {
    if (task.barcodes.length === 0) return;
    this.isBusy = true;
    this.worker ??= new Worker(new URL('./barcodeWorker.ts', import.meta.url), { type: 'module' });
    const { isQuick, worker } = this;
    const answered = new Promise<void>((resolve) => {
      worker.onmessage = ({ data }: MessageEvent<BarcodeAnswer>) => {
        this.isBusy = false;
        this.isQuick = true;
        take(data);
        resolve();
      };
      worker.onerror = (event) => {
        event.preventDefault();
        console.warn(`barcodeWorker: ${event.message}`);
        resolve();
      };
    });
    // Together: to wake the other side for each of them would take the page as long as its texts.
    worker.postMessage(task);
    if (isQuick) await answered;
  }
}
