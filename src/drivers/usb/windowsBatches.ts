import type { TransferOptions } from './protocol';

/** How some printers are sent their data on Windows: in small portions. */
export const windowsBatches: TransferOptions | null =
  process.platform === 'win32' ? { batchSize: 25_794 } : null;
