import { symlinkSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { build } from 'esbuild';
import { afterAll, beforeAll, vi } from 'vitest';
import { retryOperation } from '../../lib/promises';
import type { SourcePrinter } from '../contract';
import { usbSources } from '../sources';
import { USBManager } from '../usb/manager';
import { USBProcessMain } from '../usb/workerClient';
import { SimulatedUsb } from './simulatedUsb';

const root = resolve(import.meta.dirname, '../../..');

/** Real worker processes with simulated devices, for the tests of one file. */
export const startSimulatedUsb = (): SimulatedUsb => {
  const usb = new SimulatedUsb();
  // A busy computer takes its time to start so many processes.
  vi.setConfig({ testTimeout: 20_000, hookTimeout: 20_000 });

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

/** The printers of each family, all of which must be attached. The first search may end before its processes run. */
export const findAllFamilies = (): Promise<readonly (readonly SourcePrinter[])[]> =>
  retryOperation(
    async () => {
      const found = await Promise.all(usbSources.map((source) => source.printers()));
      if (found.some((printers) => printers.length === 0)) throw new Error('a family is missing');
      return found;
    },
    0,
    3,
  );
