/*
 * Asks a printer for its status and turns the 32-byte reply into a record of media, line width and
 * error. statusPromise repeats the request until parseStatus accepts a reply, resetting the
 * printer once on the way, and gives up when its tries or its time run out. The commands for the
 * reset also open each page that is printed.
 */
import { wait } from '../../../lib/promises';
import { STATUS_PATIENCE_MS } from '../../familySource';
import { joinBytes } from '../../raster';
import { type StatusBit, textsOfBits } from '../../statusBits';
import { write, writeAndRead } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';
import { windowsBatches } from '../../usb/windowsBatches';

export interface BrotherStatus {
  readonly model: string;
  readonly dpi: number;
  /** How many bytes a raster line has. */
  readonly bytesPerLine: number;
  /**
   * Compared with the two MEDIA constants below; 0 adds 'No media loaded' to the error.
   */
  readonly mediaTypeByte: number;
  /** In millimetres; continuous media has length 0. */
  readonly mediaWidth: number;
  readonly mediaLength: number;
  /** The media prints black and red. */
  readonly mediaTwoColor: boolean;
  readonly error: string | null;
}

export const MEDIA_CONTINUOUS = 0x0a;
export const MEDIA_DIE_CUT = 0x0b;
export const WIDE_BYTES_PER_LINE = 162;

export const INVALIDATE = Buffer.alloc(400);
export const INITIALISE = joinBytes('\x1b@');
const STATUS_REQUEST = joinBytes('\x1biS');
const STATUS_BYTES = 32;

/**
 * The count runs down to 0 inclusive, so at most 51 requests go out; the reset follows the 26th.
 */
const RETRIES = 50;
const RETRY_MS = 100;
const RETRIES_AFTER_RESET = 25;

/** Asks until the printer answers whole, with a reset half-way. */
export const statusPromise = async (device: UsbDeviceRecord): Promise<BrotherStatus> => {
  // The deadline is looked at only after a reply that was cut short, so it doesn't interrupt a
  // transfer under way. A transfer that fails ends the asking at once, because nothing catches it
  // here.
  const end = Date.now() + STATUS_PATIENCE_MS;
  for (let left = RETRIES; ; left--) {
    const status = parseStatus(
      device.productName,
      await writeAndRead(device, STATUS_REQUEST, windowsBatches),
    );
    if (status) return status;
    if (left === 0 || Date.now() > end) throw new Error('printer not responding');
    await wait(RETRY_MS);
    if (left === RETRIES_AFTER_RESET) await reset(device);
  }
};

/**
 * The zero bytes go before the initialise command, as at the start of a page. No answer is read
 * here; the next round of the loop asks again.
 */
const reset = async (device: UsbDeviceRecord): Promise<void> => {
  console.warn(`Resetting ${device.productName}, which does not tell its status`);
  await write(device, INVALIDATE, windowsBatches);
  await write(device, INITIALISE);
};

/**
 * Values of status byte 4 that mean lines of 162 bytes; with other values a line has 90.
 */
const wideModels: readonly number[] = [0x50, 0x34, 0x43, 0x44, 0x45];

const errors: readonly StatusBit[] = [
  [8, 0x01, 'No media'],
  [8, 0x02, 'End of media'],
  [8, 0x04, 'Tape cutter jame'],
  [9, 0x04, 'Transmission error'],
  [9, 0x10, 'Cover open'],
  [9, 0x40, 'Feed error'],
  [9, 0x80, 'System error'],
];

/** null for a reply that is cut short. A printer that has just printed tells of that first. */
export const parseStatus = (model: string, reply: Uint8Array): BrotherStatus | null => {
  if (reply.length < STATUS_BYTES) return null;
  // Replies may be queued up, and the last whole one counts: 64 bytes give offset 32. So do 70,
  // where the 6 left over lie behind the block and aren't looked at.
  const status = reply.subarray(reply.length - (reply.length % STATUS_BYTES) - STATUS_BYTES);
  const byte = (index: number) => status[index]!;
  const texts = textsOfBits(status, errors);
  const mediaTypeByte = byte(11);
  if (mediaTypeByte === 0) texts.push('No media loaded');
  return {
    model,
    dpi: 300,
    bytesPerLine: wideModels.includes(byte(4)) ? WIDE_BYTES_PER_LINE : 90,
    mediaTypeByte,
    mediaWidth: byte(10),
    mediaLength: byte(17),
    mediaTwoColor: (byte(25) & 0x80) !== 0,
    error: texts.join(', ') || null,
  };
};
