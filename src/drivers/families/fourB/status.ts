/*
 * Asks a 4B or tovik printer what it is and how it fares. One round sends the plain status
 * request, then a batch of named questions, and merges both replies into a FourBStatus, with the
 * named answers taking precedence. A map of the last answer by serial decides whether the printer
 * is also sent its defaults; it lives in memory, so the first round after a start sends them.
 */
import { retryOperation } from '../../../lib/promises';
import { joinBytes } from '../../raster';
import { write } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { askTwice } from '../tspl/ask';
import {
  answerTo,
  dpiAnswerTo,
  parseStatus,
  question,
  STATUS,
  STATUS_REQUEST,
  type TsplStatus,
} from '../tspl/status';

export interface FourBStatus extends TsplStatus {
  /** The model code of a tovik; null for a plain 4B printer. */
  readonly tovik: string | null;
  /** Tells the firmware. */
  readonly checksum: string | null;
  readonly ipAddress: string | null;
  readonly mac: string | null;
  /**
   * Null sets no limit: FourBCommon then takes the row from the picture and skips the width check.
   */
  readonly maxBytesPerRow: number | null;
}

const ATTEMPTS = 10;
const RETRY_MS = 200;
/** After a longer silence the printer is given its defaults again. */
const SETTLED_MS = 5000;

const setting = (...path: string[]) => `OUT GETSETTING$(${path.map((name) => `"${name}"`).join(', ')});`;

/**
 * SENSOR_GAP_INTENSION has to stay last, since askStatus takes its answer as the sign that the
 * reply is complete.
 */
const questions = [
  question('TOVIK', 'tovik-model'),
  question('DPI', setting('SYSTEM', 'INFORMATION', 'DPI', '0')),
  question('MODEL', setting('SYSTEM', 'INFORMATION', 'MODEL', '0')),
  question('CHECKSUM', setting('SYSTEM', 'INFORMATION', 'CHECKSUM', '0')),
  question('IP', setting('CONFIG', 'NET', 'IP ADDRESS')),
  question('MAC', setting('CONFIG', 'NET', 'MAC ADDRESS')),
  question('SENSOR_GAP_INTENSION', setting('CONFIG', 'SENSOR', 'GAP INTENSION')),
];

const StatusCmd = joinBytes(STATUS_REQUEST);
const MetaCmd = joinBytes(`\r\n${questions.join('\r\n')}`);
const SetDefaultsCommand = joinBytes(
  '\r\n\x10SD16\x1eXA\x1eMF,B\x1eJUS\x1eXZ\r\n',
  '\x1eXA\x1eMFB\x1eJUS\x1eXZ\r\n',
);

/** When each device last told its status, by serial. */
const answeredAt = new Map<string, number>();

export const statusPromise = (device: UsbDeviceRecord): Promise<FourBStatus> =>
  retryOperation(() => askStatus(device), RETRY_MS, ATTEMPTS, 'FourB status write & read');

const askStatus = async (device: UsbDeviceRecord): Promise<FourBStatus> => {
  const statusReply = await askTwice(device, StatusCmd, STATUS, 2);
  const answers = await askTwice(device, MetaCmd, /SENSOR_GAP_INTENSION=[^;]*;/g, 1);
  // A device not heard from yet counts from 0 and so gets the defaults. After an answer at 10,000
  // ms, a round at 14,000 leaves them out and one at 16,000 sends them.
  if (Date.now() - (answeredAt.get(device.serial) ?? 0) > SETTLED_MS) await write(device, SetDefaultsCommand);

  const status = parseStatus(device.productName, statusReply);
  const reply = joinBytes(statusReply, answers).toString();
  // An empty answer becomes null too, or a plain 4B would be named and numbered as a tovik.
  const tovik = answerTo('TOVIK', reply) || null;
  const answer: FourBStatus = {
    ...status,
    dpi: dpiAnswerTo('DPI', reply) || status.dpi,
    ipAddress: answerTo('IP', reply),
    model: answerTo('MODEL', reply) || status.model,
    tovik,
    maxBytesPerRow: tovik === '300v2' ? 80 : null,
    checksum: answerTo('CHECKSUM', reply) || null,
    mac: answerTo('MAC', reply) || null,
  };
  // Noted only once the whole round has succeeded, so a failed attempt doesn't count as an answer.
  answeredAt.set(device.serial, Date.now());
  return answer;
};
