import { joinBytes } from '../../raster';
import { read, write } from '../../usb/access';
import type { UsbDeviceRecord } from '../../usb/deviceRecord';

/** Sends the request twice and reads up to `mostReads` times, but no longer than until both answers are there. */
export const askTwice = async (
  device: UsbDeviceRecord,
  request: Uint8Array,
  answer: RegExp,
  mostReads: number,
): Promise<Buffer> => {
  await Promise.all([write(device, request), write(device, request)]);
  let reply: Buffer = Buffer.alloc(0);
  for (let reads = 0; reads < mostReads && [...reply.toString('latin1').matchAll(answer)].length < 2; reads++)
    reply = joinBytes(reply, await read(device));
  return reply;
};
