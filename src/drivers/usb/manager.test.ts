import { afterEach, expect, test, vi } from 'vitest';
import { wait } from '../../lib/promises';
import { startSimulatedUsb } from '../testing/usbWorkers';
import { findByVendorIdsPromise, read, write, writeAndRead, writeUndisturbed } from './access';
import { USBManager } from './manager';
import { USBProcessMain } from './workerClient';

vi.spyOn(console, 'info').mockImplementation(() => {});
vi.spyOn(console, 'warn').mockImplementation(() => {});

const usb = startSimulatedUsb();
const manager = USBManager.getInstance();
Object.assign(USBProcessMain, { STEADY_STATE_TIMEOUT_MS: 200 });

const printer = (serial: string) => ({
  serial,
  vid: 1,
  pid: 1,
  product: `Printer ${serial}`,
  answers: { hi: 'there' },
});
