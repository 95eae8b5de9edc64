/*
 * Asks a TSC printer for its state, resolution, model and serial in one request, and repeats that
 * until all answers have come. The state is taken from the latest reply, the three answers from
 * the text of all attempts so far.
 */
import { retryOperation } from '../../../lib/promises';
import { joinBytes } from '../../raster';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { askTwice } from '../tspl/ask';
import {
  answerTo,
  dpiAnswerTo,
  parseStatus,
  question,
  STATUS_REQUEST,
  type TsplStatus,
} from '../tspl/status';

export interface TscStatus extends TsplStatus {
  /** What the printer itself calls its serial; its USB serial can be another one. */
  readonly serial: string;
}

const ATTEMPTS = 10;
const RETRY_MS = 200;

const setting = (name: string) => `OUT GETSETTING$("SYSTEM","INFORMATION","${name}");`;

const request = joinBytes(
  STATUS_REQUEST,
  `${question('TVDPI', setting('DPI'))}\n`,
  `${question('MODEL', setting('MODEL'))}\n`,
  `${question('SERIAL', setting('SERIAL'))}\n`,
);

export const statusPromise = (device: UsbDeviceRecord): Promise<TscStatus> => {
  // A slow printer's answers come one attempt late, so they are gathered.
  let answers = '';

  const ask = async (): Promise<TscStatus> => {
    // The pattern needs its g flag, because askTwice hands it to matchAll, which throws without
    // it.
    const reply = await askTwice(device, request, /SERIAL=[^;]*;/g, 3);
    if (reply.length === 0) throw new Error('not responding');
    const status = parseStatus(device.productName, reply);
    answers += reply.toString();
    // A missing answer makes answerTo throw, which ends this attempt; an empty model or serial
    // falls back to what USB tells.
    return {
      ...status,
      dpi: dpiAnswerTo('TVDPI', answers) || status.dpi,
      model: answerTo('MODEL', answers) || status.model,
      serial: answerTo('SERIAL', answers) || device.serial,
    };
  };

  return retryOperation(ask, RETRY_MS, ATTEMPTS, 'TSC status write & read');
};
