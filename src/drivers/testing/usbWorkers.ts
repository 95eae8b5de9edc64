import { mkdtempSync, rmSync } from 'node:fs';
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
  const folder = mkdtempSync(join(root, 'node_modules/.usb-worker-'));

  beforeAll(async () => {
    Object.assign(process.env, usb.env);
    USBProcessMain.program = join(folder, 'usbWorker.js');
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
    rmSync(folder, { recursive: true });
    usb.remove();
  });

  return usb;
};
