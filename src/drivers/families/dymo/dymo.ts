/*
 * Lists the rolls and tapes of DYMO devices as printers and prints labels on them. Interfaces are
 * grouped by device and asked one after the other; each answer gives the printers behind that
 * interface. Printing keeps a count per device in a shared map, because newer printers need the
 * labels of a job numbered and framed by a begin and an end command. That count survives only
 * while labels succeed and more of them are announced.
 */
import { serialize } from '../../../lib/promises';
import { DARKNESS, DYMO_IGNORE_UNPRINTABLE_AREA, MM_IN_INCHES } from '../../../model/constants';
import { type PrintJobRecord, UnprintableAreaRecord } from '../../../model/records';
import type { SourcePrinter } from '../../contract';
import { familySource } from '../../familySource';
import { labelRests } from '../../labelRests';
import { joinBytes } from '../../raster';
import { findByVendorIdPromise, write, writeAndRead } from '../../usb/access';
import { deviceOfSerial, type UsbDeviceRecord } from '../../usb/deviceRecord';
import { DeviceFailure } from '../../usb/protocol';
import { usbPrinter } from '../../usbPrinter';
import { DYMO_DARKNESS, DymoProcessBuffer, unprintableTop } from './job';
import { type DymoKind, type DymoRoll, kindsOf } from './kinds';
import { dymoError } from './status';

const VENDOR_ID = 0x0922;

const STATUS_REQUEST = joinBytes('\x1bA\x02');
const BEGIN_JOB = joinBytes('\x1bA\x01');
const END_JOB = joinBytes('\x1bA\0');

export const DymoSource = familySource({
  name: 'DYMO',
  idPrefixes: ['Dymo-USB'],
  // Entries of the same device stay together, so that printersOf can put its questions in turn.
  devices: async () => byDevice(await findByVendorIdPromise(VENDOR_ID)),
  // A device is asked for one interface after the other.
  printersOf: (interfaces) => serialize(interfaces.flatMap(questions)),
});

const byDevice = (found: readonly UsbDeviceRecord[]): readonly (readonly UsbDeviceRecord[])[] => {
  // The set drops repeated serials, so a device listed once per interface makes one group.
  const devices = new Set(found.map(({ serial }) => deviceOfSerial(serial)));
  return [...devices].map((device) => found.filter(({ serial }) => deviceOfSerial(serial) === device));
};

/** One question for each interface of the device, answered with the printers behind it. */
const questions = (device: UsbDeviceRecord) =>
  kindsOf(device.pid)
    // Windows lists each interface as a device of its own.
    .filter(({ interfaceId }) => process.platform !== 'win32' || interfaceId === device.interfaceId)
    .map((kind) => async (): Promise<readonly SourcePrinter[]> => {
      // A failing interface is left out and the others of the device remain. Only a device in use
      // by someone else is passed on as an error, so that it isn't mistaken for one without
      // printers.
      try {
        const reply = await writeAndRead(device, STATUS_REQUEST, { interfaceId: kind.interfaceId });
        // One reply serves all rolls of the interface, so they share the same error.
        return kind.rolls.map((roll) => DymoPrinter(device, kind, roll, dymoError(kind, reply)));
      } catch (error) {
        if (error instanceof DeviceFailure && error.fault === 'inUse') throw error;
        console.warn(`DYMO printer ${device.serial} left out:`, error);
        return [];
      }
    });

const DymoPrinter = (
  device: UsbDeviceRecord,
  kind: DymoKind,
  roll: DymoRoll,
  error: string | null,
): SourcePrinter => {
  const { dpi, continuous, protocol } = kind;
  // Empty parts are dropped from id and name: roll Right of device 34 gives Dymo-USB-Right-34,
  // without a gap for the tape.
  const tape = continuous ? 'Tape' : '';
  return usbPrinter({
    family: 'DymoPrinter',
    device,
    id: ['Dymo-USB', roll, tape, device.serial].filter(Boolean).join('-'),
    name: ['DYMO', modelOf(device), roll, tape].filter(Boolean).join(' ').replace('DYMO DYMO', 'DYMO'),
    dpi,
    mfg: 'DYMO',
    prod: device.productName,
    record: {
      error,
      unprintable: UnprintableAreaRecord({
        top: unprintableTop(kind),
        right: continuous ? Math.round(dpi / MM_IN_INCHES) : 0,
      }),
      headDots: continuous ? null : kind.rowBytes * 8,
      continuous: continuous || null,
      defaultConfig:
        protocol === 'numbered'
          ? {}
          : { [DARKNESS]: DYMO_DARKNESS, ...(!continuous && { [DYMO_IGNORE_UNPRINTABLE_AREA]: false }) },
    },
    printJob: (job) => printLabel(job, device, kind, roll),
  });
};

const printLabel = async (job: PrintJobRecord, device: UsbDeviceRecord, kind: DymoKind, roll: DymoRoll) => {
  const { protocol, interfaceId } = kind;
  // Must be read before the entry is deleted below, or each label would be number 1.
  const number = nextNumber(job, device);
  // After a label that fails, the next one begins anew.
  unfinished.delete(device.serial);
  // This can refuse a label by throwing. Nothing has been sent by then, and the count is already
  // cleared.
  const label = DymoProcessBuffer(job, kind, roll, number);
  const isNumbered = protocol === 'numbered';
  // Only the first label of a numbered job opens it, and the printer's answer is awaited before
  // the label follows.
  if (isNumbered && number === 1) await writeAndRead(device, BEGIN_JOB);
  await write(device, label, { interfaceId, rest: labelRests.dymo });
  // Reached only after the write succeeded. Three labels of one job store 1, then 2, and the third
  // stores nothing but closes the job if the printer numbers its labels.
  if (job.moreLabelsToPrint) unfinished.set(device.serial, { window: job.window, labels: number });
  else if (isNumbered) await writeAndRead(device, END_JOB);
};

/** The print that each device is in the middle of, and how many labels of it are done. */
const unfinished = new Map<string, { readonly window: string | null; readonly labels: number }>();

const nextNumber = ({ isFirstLabel, window }: PrintJobRecord, { serial }: UsbDeviceRecord): number => {
  const begun = unfinished.get(serial);
  // Without an entry the window compares as undefined, which differs from a name and from null, so
  // counting starts at 1. An entry left by another window is ignored in the same way.
  return isFirstLabel || begun?.window !== window ? 1 : begun.labels + 1;
};

const modelOf = ({ productName, manufacturerName }: UsbDeviceRecord): string => {
  // 'DYMO LabelWriter Twin Turbo' becomes 'DYMO LabelWriter TT'; the doubled DYMO that this can
  // cause is removed where the name is put together.
  const model = (productName || manufacturerName.replace('DYMO ', '')).replace('Twin Turbo', 'TT');
  return model.includes('prnms') ? 'Unknown' : model.replaceAll('Tape 128', '');
};
