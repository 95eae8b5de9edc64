/*
 * Finds 4B and tovik printers on USB, describes them to the application and sends them labels and
 * commands. A search takes the vendor's devices, leaves out those busy with new firmware, asks
 * each for its status and turns the answer into a printer with its default settings. The status
 * also decides the printer's name and id, which FourBCommon later reads to choose its commands, so
 * the form of both matters beyond display.
 */
import {
  ALL_SPEEDS,
  CMD_CALIBRATE_MEDIA_AUTO,
  CMD_CALIBRATE_MEDIA_REFLECTIVE,
  CMD_CALIBRATE_MEDIA_SEE_THROUGH,
  CMD_GAP_SENSITIVITY_OVERRIDE_1,
  CMD_POWER_ON_RESET,
  CMD_RESUME,
  CMD_UPGRADE,
  DARKNESS,
  DEFAULT_DARKNESS,
  DEFAULT_SPEED,
  NETWORK_IP_ADDRESS,
  NETWORK_MAC_ADDRESS,
  SPEED,
  THERMAL_MODE,
  THERMAL_MODE_DIRECT,
  THERMAL_MODE_TRANSFER,
} from '../../../model/constants';
import type { PrinterSource, SourcePrinter } from '../../contract';
import { familySource } from '../../familySource';
import { labelRests } from '../../labelRests';
import { findByVendorIdPromise, write } from '../../usb/access';
import { UsbDeviceRecord } from '../../usb/deviceRecord';
import { usbPrinter } from '../../usbPrinter';
import { TSPL_DARKNESS, tsplCommands } from '../tspl/capabilities';
import {
  runningFirmware,
  TOVIK_FEATURE_CONTINUE_FROM_ERROR,
  TOVIK_FEATURE_NETWORKING,
  upgradesFrom,
} from './firmware';
import { defaultsOf, FourBCommon } from './job';
import { type FourBStatus, statusPromise } from './status';
import { isUpgrading, upgradeFirmware } from './upgrade';

const VENDOR_ID = 0x2d84;
const developing = process.env.TAVREL_DEV === '1';

const family = familySource({
  name: 'FourB',
  idPrefixes: ['4B-USB', 'tovik'],
  // The filter has to come before printersOf, because asking for a status writes to the device,
  // and one that takes new firmware must get nothing else.
  devices: async () => {
    const devices = await findByVendorIdPromise(VENDOR_ID);
    return devices.filter(({ serial }) => !isUpgrading(serial));
  },
  printersOf: async (device) => FourBUsbPrinter(device, await statusPromise(device)),
  // A printer has both ids: it is a 4B or a tovik by what its firmware answers.
  isNamed: (printer, id) => serialIn(printer.id) === serialIn(id),
});

/** 4B printers and those of the tovik line, which the same maker builds. */
export const FourBSource: PrinterSource = {
  ...family,
  // The made-up printer steps in only if the search finds nothing, so a real one that is plugged
  // in takes its place in the list.
  printers: async () => {
    const found = await family.printers();
    return developing && found.length === 0 ? [developersPrinter()] : found;
  },
  get: async (id) => (developing && id === developersPrinter().id ? developersPrinter() : family.get(id)),
};

/**
 * Both '4B-USB-X1' and 'tovik-X1' give 'X1'. An id with neither prefix gives undefined, which
 * matches no printer, as each printer's own id is built with one of the two.
 */
const serialIn = (id: string): string | undefined => /^(?:4B-USB|tovik)-(.*)/.exec(id)?.[1];

const FourBUsbPrinter = (device: UsbDeviceRecord, status: FourBStatus): SourcePrinter => {
  const { model, dpi, error, tovik, checksum } = status;
  // The model code must stay in the name: defaultsOf and FourBCommon look for '300x1' there to
  // pick darkness, speed and the encoder command.
  const name = tovik ? `tovik ${tovik}` : plainName(model);
  // For a plain 4B printer tovik is null, which gives a null version and no features. Resuming is
  // then off and the list of upgrades is empty.
  const firmware = runningFirmware(tovik, checksum);
  // FourBCommon falls back on the same function, so the defaults shown to the user are the ones a
  // label without settings prints with.
  const defaults = defaultsOf(name);
  // The id matters to the job as well. FourBCommon takes the part after the first hyphen to
  // recognise the first batch: that is the start of the serial for a tovik, but always 'USB' for a
  // 4B.
  const printer = usbPrinter({
    family: '4BUsbPrinter',
    device,
    id: `${tovik ? 'tovik' : '4B-USB'}-${device.serial}`,
    name,
    dpi,
    mfg: '4B',
    prod: model,
    record: {
      error,
      maxWidthBytes: status.maxBytesPerRow,
      version: firmware.version,
      defaultConfig: {
        [THERMAL_MODE]: thermalModes(tovik),
        tuneableX: true,
        tuneableY: true,
        stopPositionable: true,
        [SPEED]: ALL_SPEEDS,
        [DEFAULT_SPEED]: defaults.speed,
        [DARKNESS]: TSPL_DARKNESS,
        [DEFAULT_DARKNESS]: defaults.darkness,
        [CMD_POWER_ON_RESET]: true,
        [CMD_CALIBRATE_MEDIA_AUTO]: true,
        [CMD_CALIBRATE_MEDIA_REFLECTIVE]: true,
        [CMD_CALIBRATE_MEDIA_SEE_THROUGH]: true,
        [CMD_GAP_SENSITIVITY_OVERRIDE_1]: true,
        [CMD_RESUME]: firmware.features.includes(TOVIK_FEATURE_CONTINUE_FROM_ERROR),
        [CMD_UPGRADE]: upgradesFrom(tovik, checksum, developing),
        ...(firmware.features.includes(TOVIK_FEATURE_NETWORKING) && {
          [NETWORK_IP_ADDRESS]: status.ipAddress,
          [NETWORK_MAC_ADDRESS]: status.mac,
        }),
      },
    },
    printJob: (job) => write(device, FourBCommon(job), { rest: labelRests.tspl }),
    commands,
  });
  return {
    ...printer,
    // An upgrade command carries the wanted checksum behind its prefix, so it is matched by its
    // start and not looked up in a table. It also needs the model, which picks the firmware file.
    // The other commands go to the handler that usbPrinter made, which this one replaces because
    // it follows the spread.
    command: (record) =>
      record.command.startsWith(CMD_UPGRADE)
        ? upgradeFirmware(device, tovik, record.command)
        : printer.command!(record),
  };
};

const commands = {
  ...tsplCommands,
  [CMD_RESUME]: '\r\n\x1b!F\r\n',
  [CMD_GAP_SENSITIVITY_OVERRIDE_1]: '\r\nSET GAP 1\r\n',
};

/** The first is the one that a design without a choice prints with. */
const thermalModes = (tovik: string | null): readonly string[] => {
  // A null or unfamiliar model code falls through to the last line and gets both modes, direct
  // first.
  if (tovik === '300v1' || tovik === '300v2') return [THERMAL_MODE_DIRECT];
  if (tovik === '300x1') return [THERMAL_MODE_TRANSFER, THERMAL_MODE_DIRECT];
  return [THERMAL_MODE_DIRECT, THERMAL_MODE_TRANSFER];
};

/** Some printers call themselves by the maker's Cyrillic letters. */
const plainName = (model: string): string =>
  `4B ${model}`
    .replace(' 4B Printer', '')
    .replace('\u0409 \u0409', '4B')
    .replace('\u0409', '')
    .replace('4B 4B', '4B');

/** Something to look at while developing without a printer. */
const developersPrinter = (): SourcePrinter =>
  FourBUsbPrinter(
    UsbDeviceRecord({
      vid: VENDOR_ID,
      pid: 0xb544,
      manufacturerName: '4B',
      productName: 'XXXXX',
      serial: 'DEVDEVDEV123',
    }),
    {
      model: 'XXXXX',
      dpi: 300,
      error: null,
      tovik: '300v1',
      checksum: null,
      ipAddress: null,
      mac: null,
      maxBytesPerRow: null,
    },
  );
