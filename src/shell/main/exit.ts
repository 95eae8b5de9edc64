import type { Server } from 'node:net';
import { isHeadless } from '../../desktop/main/browser';
import { endProgram } from '../../desktop/main/reach';
import { USBManager } from '../../drivers/usb/manager';
import { wait } from '../../lib/promises';
import type { MainContext } from './mainContext';
import type { Services } from './services';

/** How long the end of the program waits for a running search for printers. */
const SEARCH_END_MS = 1000;
/** How long it waits for a label on its way to a printer. */
const JOB_END_MS = 3000;

/** Ctrl+C comes from the terminal, and once more from each program that started this one. */
const ONE_SIGNAL_MS = 500;

/** Lets the program end in order: when its last window goes, when the user quits, when the system says so. */
export const prepareExit = (context: MainContext, services: Promise<Services>, instance: Server): void => {
  const { shell, windowManager } = context;
  const safeExit = makeSafeExit(context, services, instance);
  windowManager.tryQuit = safeExit;
  // On macOS an application stays without a window, until the user quits it.
  if (process.platform !== 'darwin') windowManager.onAppWindowsClosed = () => windowManager.beforeQuit();

  // Without a display nobody can answer what is asked about unsaved changes; a second signal doesn't ask again.
  const headless = isHeadless(process.argv);
  let lastSignal = Number.NEGATIVE_INFINITY;
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const)
    process.on(signal, () => {
      const now = performance.now();
      if (now - lastSignal < ONE_SIGNAL_MS) return;
      lastSignal = now;
      if (headless || windowManager.quitting) void safeExit();
      else windowManager.beforeQuit();
    });

  shell.catch((error: Error) => {
    console.error(error.message);
    void endProgram(1);
  });
};

/** One ordered end: the printers, then the windows, then the program. Later calls join the first. */
const makeSafeExit = (
  { shell, settings, startupCallbacks, windowManager }: MainContext,
  services: Promise<Services>,
  instance: Server,
): (() => Promise<void>) => {
  let exiting: Promise<void> | undefined;
  const exit = async (): Promise<void> => {
    console.info('safeExit');
    // What is started from now on waits for this program's end instead of handing itself over.
    instance.close();
    settings.store({ homeBounds: windowManager.homeBounds });
    const { printerManager } = await services;
    const printed = Promise.race([printerManager?.endJobs(), wait(JOB_END_MS)]);
    // A device that hangs takes its time to end: no window has to stay for it.
    await Promise.all([
      startupCallbacks.endCommands?.(printed),
      endPrinters(printerManager, printed),
      (await shell).quit(),
    ]);
    windowManager.atExit();
  };
  return () => {
    exiting ??= exit()
      .catch((error: Error) => console.error('safeExit:', error))
      .then(() => endProgram(windowManager.endStatus));
    return exiting;
  };
};

const endPrinters = async (manager: Services['printerManager'], printed: Promise<unknown>): Promise<void> => {
  // What hangs with its device ends only with the device's worker.
  const searched = new Promise<void>((end) => (manager ? manager.stop(end) : end()));
  await Promise.all([Promise.race([searched, wait(SEARCH_END_MS)]), printed]);
  await USBManager.getInstance().shutdownAllProcesses();
};
