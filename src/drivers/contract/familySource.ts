import { promiseWithTimeout } from '../../lib/promises';
import type { PrinterSource, SourcePrinter } from '../contract';

const SEARCH_TIMEOUT_MS = 7500;

/** How long to ask a printer that says nothing: longer, and it would end the search for all of its family. */
export const STATUS_PATIENCE_MS = 6000;

/** What one family of USB printers adds to the search that all families share. */
export interface PrinterFamily<Device> {
  readonly name: string;
  readonly idPrefixes: readonly string[];
  /** Ends the look-up of one printer sooner than a search. */
  readonly lookUpTimeoutMs?: number;
  /** The family's devices that are attached now. */
  devices(): Promise<readonly Device[]>;
  /** Reads the device's status; some devices are several printers. */
  printersOf(device: Device): Promise<SourcePrinter | readonly SourcePrinter[]>;
}

/** A source that asks all devices of a family at once and leaves out those that fail. */
export const familySource = <Device>(family: PrinterFamily<Device>): PrinterSource => {
  const { name, idPrefixes, lookUpTimeoutMs } = family;

  const printersOf = async (device: Device): Promise<readonly SourcePrinter[]> => {
    try {
      return [await family.printersOf(device)].flat();
    } catch (error) {
      console.error(`${name} printer left out:`, error);
      return [];
    }
  };

  const search = async (): Promise<readonly SourcePrinter[]> => {
    const devices = await family.devices();
    return (await Promise.all(devices.map(printersOf))).flat();
  };

  const printers = () => promiseWithTimeout(SEARCH_TIMEOUT_MS, search, `${name} printers timeout`);

  const lookUp = async (id: string): Promise<SourcePrinter> => {
    const found = (await printers()).find((printer) => printer.toRecord().id === id);
    if (!found) throw new Error(`could not find printer with id ${id}`);
    return found;
  };

  const get = (id: string): Promise<SourcePrinter> =>
    lookUpTimeoutMs
      ? promiseWithTimeout(lookUpTimeoutMs, () => lookUp(id), `could not find printer with id ${id} timeout`)
      : lookUp(id);

  return { name, idPrefixes, printers, get };
};
