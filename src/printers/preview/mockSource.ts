/*
 * Wraps one existing preview printer as a printer source: the list and the lookup by id hand out
 * the same instance, so its running jobs and open documents are shared.
 */
import type { PrinterSource, SourcePrinter } from '../../drivers/contract';
import { MockPrinterId } from '../../model/constants';
import type { MockPrinter } from './mockPrinter';

/** The source that always lists exactly the preview printer. */
export class MockSource implements PrinterSource {
  readonly name = 'MOCK';
  readonly idPrefixes = [MockPrinterId];

  constructor(readonly mockPrinter: MockPrinter) {}

  async printers(): Promise<readonly SourcePrinter[]> {
    return [this.mockPrinter];
  }

  /**
   * An unknown id rejects; it never gives null.
   */
  async get(id: string): Promise<SourcePrinter> {
    if (id === this.mockPrinter.id) return this.mockPrinter;
    throw new Error(`could not find printer with id ${id}`);
  }
}
