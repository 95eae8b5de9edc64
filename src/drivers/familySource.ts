import { promiseWithTimeout } from '../lib/promises';
import { SharedOperations } from '../lib/sharedOperations';
import type { PrinterSource, SourcePrinter } from './contract';
import { DeviceFailure } from './usb/protocol';

const SEARCH_TIMEOUT_MS = 7500;
/** How long a search waits for one device before it goes on with the others. */
const DEVICE_TIMEOUT_MS = 7000;

/** How long to ask a printer that says nothing: longer, and nobody would hear its answer. */
export const STATUS_PATIENCE_MS = 6000;

/** What one family of USB printers adds to the search that all families share. */
interface PrinterFamily<Device> {
  readonly name: string;
  readonly idPrefixes: readonly string[];
  /** Ends the look-up of one printer sooner than a search. */
  readonly lookUpTimeoutMs?: number;
  /** The family's devices that are attached now. */
  devices(): Promise<readonly Device[]>;
  /** Reads the device's status; some devices are several printers. */
  printersOf(device: Device): Promise<SourcePrinter | readonly SourcePrinter[]>;
  /** Where printers are known under several ids. */
  isNamed?(printer: SourcePrinter, id: string): boolean;
}

/** A source that asks all devices of a family at once and leaves out those that fail. */
export const familySource = <Device>(family: PrinterFamily<Device>): PrinterSource => {
  const { name, idPrefixes, lookUpTimeoutMs = SEARCH_TIMEOUT_MS, isNamed = hasId } = family;
  // Two searches at a time would read each other's answers, and a device that hangs would gather questions.
  const questions = new SharedOperations<readonly SourcePrinter[]>();
  /** The printers that each device was when it answered last. */
  const lastAnswers = new Map<string, readonly SourcePrinter[]>();
  /** Ids that were once seen twice: some makers give all their printers one serial number. */
  const sharedIds = new Set<string>();

  const withOwnId = (printer: SourcePrinter): SourcePrinter => {
    if (!sharedIds.has(printer.id)) return printer;
    const id = `${printer.id}.${printer.nativeDevice?.serial}`;
    return { ...printer, id, toRecord: () => ({ ...printer.toRecord(), id }) };
  };

  const printersOf = (device: Device): Promise<readonly SourcePrinter[]> => {
    const key = JSON.stringify(device);
    return questions.run(key, async () => {
      try {
        const printers = [await family.printersOf(device)].flat();
        lastAnswers.set(key, printers);
        return printers;
      } catch (error) {
        const known = lastAnswers.get(key);
        // It is there, and nobody would know why it isn't listed.
        if (known && error instanceof DeviceFailure && error.fault === 'inUse')
          return known.map((printer) => withError(printer, error.message));
        console.error(`${name} printer left out:`, error);
        return [];
      }
    });
  };

  const search = async (): Promise<readonly SourcePrinter[]> => {
    const devices = await family.devices();
    const inTime = (device: Device) =>
      promiseWithTimeout(DEVICE_TIMEOUT_MS, () => printersOf(device)).catch(() => null);
    const answers = await Promise.all(devices.map(inTime));
    // Where no device answers at all, something is wrong with the search itself.
    const isSilent = answers.length > 0 && answers.every((answer) => answer === null);
    const lists = isSilent ? await Promise.all(devices.map(printersOf)) : answers;
    const printers = lists.flatMap((answer) => answer ?? []);
    const ids = printers.map(({ id }) => id);
    for (const [at, id] of ids.entries()) if (ids.indexOf(id) < at) sharedIds.add(id);
    return printers.map(withOwnId);
  };

  const printers = () => promiseWithTimeout(SEARCH_TIMEOUT_MS, search, `${name} printers timeout`);

  const printerOf = async (device: Device, id: string): Promise<SourcePrinter> => {
    const found = (await printersOf(device)).map(withOwnId).find((printer) => isNamed(printer, id));
    if (!found) throw new Error('another printer');
    return found;
  };

  /** Doesn't wait for the other printers of the family: one of them may hang. */
  const lookUp = async (id: string): Promise<SourcePrinter> => {
    const devices = await family.devices();
    return Promise.any(devices.map((device) => printerOf(device, id))).catch(() => {
      throw new Error(`could not find printer with id ${id}`);
    });
  };

  const get = (id: string): Promise<SourcePrinter> =>
    promiseWithTimeout(lookUpTimeoutMs, () => lookUp(id), `could not find printer with id ${id} timeout`);

  return { name, idPrefixes, printers, get };
};

const withError = (printer: SourcePrinter, error: string): SourcePrinter => ({
  ...printer,
  toRecord: () => ({ ...printer.toRecord(), error }),
});

const hasId = (printer: SourcePrinter, id: string): boolean => printer.toRecord().id === id;
