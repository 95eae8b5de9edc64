import { symlinkSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { build } from 'esbuild';
import { afterAll, beforeAll } from 'vitest';
import { USBManager } from '../usb/manager';
import { USBProcessMain } from '../usb/workerClient';
import { SimulatedUsb } from './simulatedUsb';

const root = resolve(import.meta.dirname, '../../..');

/** Real worker processes with simulated devices, for the tests of one file. */
export const startSimulatedUsb = (): SimulatedUsb => {
  const usb = new SimulatedUsb();

  beforeAll(async () => {
    Object.assign(process.env, usb.env);
    USBProcessMain.program = join(usb.folder, 'usbWorker.js');
    symlinkSync(join(root, 'node_modules'), join(usb.folder, 'node_modules'), 'junction');
    await build({
      entryPoints: [join(root, 'src/drivers/usbWorker.ts')],
      outfile: USBProcessMain.program,
      bundle: true,
      format: 'esm',
      platform: 'node',
      packages: 'external',
    });
  });

  afterAll(async () => {
    await USBManager.getInstance().shutdownAllProcesses();
    usb.remove();
  });

  return usb;
};
