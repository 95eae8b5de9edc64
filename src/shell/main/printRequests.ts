/*
 * Takes the print messages of windows to the printer manager and keeps the records of running
 * prints in step. A window carries a count of cancellations: a job remembers the count it began
 * with and a cancel raises it, so the job can tell that it is no longer wanted. Planned prints are
 * entered in requestCallbacks, and those of a person end when their window stops printing or
 * cancels. What needs a printer awaits the services first, and copes when there is no printer
 * manager.
 */
import { findUsbFault } from '../../drivers/usb/access';
import { handle, listen } from '../../messages/main/registry';
import { PRINTER_SOURCE_USB } from '../../model/constants';
import { requestCallbacks } from '../../remote/main/requestCallbacks';
import type { AppWindow } from './appWindow';
import { type MainContext, syncSettingsToAll } from './mainContext';
import { relayPrinterCommand, relayPrintJob } from './printRelay';
import type { Services } from './services';

/** To look after a window's memory takes as long as to draw a label. */
const JOBS_TO_TIDY = 25;
/**
 * Counts the jobs of all windows together: the window that happens to send the 25th, 50th or 75th
 * is the one that gets tidied.
 */
let jobs = 0;

/** Whoever asked for them has seen their end. */
const endPrints = ({ id }: AppWindow): void => {
  // Prints of other senders are passed over; those of a person end with an empty result.
  for (const print of requestCallbacks.ofWindow(id)) if (print.sender === 'person') print.callback({});
};

/** Messages of windows that go to the printers. They wait until the printers have been set up. */
export const registerPrintHandlers = (context: MainContext, services: Promise<Services>): void => {
  const { settings, windowManager, startupCallbacks } = context;

  listen('startPrintJob', async (job, id) => {
    const window = await windowManager.windowOf(id);
    if (!window) return;
    // Read before the wait for the services. If the window cancels during that wait, its count
    // goes from 2 to 3, say, and isWanted answers false for this job.
    const { cancellations } = window;
    const isWanted = () => window.cancellations === cancellations;
    if (++jobs % JOBS_TO_TIDY === 0) window.tidy();
    await relayPrintJob(window, job, (await services).printerManager, isWanted);
  });
  listen('printPlanned', async ({ id: print, ...plan }, id) => {
    const window = await windowManager.windowOf(id);
    if (!window) return;
    // A plan can come again for the same print. Then its record is changed, so that one print
    // never has two.
    const known = requestCallbacks.get(print);
    const design = window.file ?? 'Untitled';
    if (known) known.planAgain(plan);
    else requestCallbacks.begin({ requestRef: print, sender: 'person', window: id, design, plan });
  });
  listen('cancelPrintJobs', async (_, id) => {
    const window = await windowManager.windowOf(id);
    if (!window) return;
    endPrints(window);
    // Raised before the wait for the services, so that jobs which wait there too are already
    // unwanted when the printers are ready.
    window.cancellations++;
    startupCallbacks.printsCancelled?.(window);
    (await services).printerManager?.cancelPrintJob(window.printName ?? window.name);
  });
  listen('printing', async (printing, id) => {
    const window = await windowManager.windowOf(id);
    if (!window) return;
    window.printing = printing;
    if (printing) return;
    endPrints(window);
    void windowManager.closeUnused();
  });
  handle('runPrinterCommand', async (command) => {
    relayPrinterCommand(command, (await services).printerManager);
  });
  // The setting is asked first: while it is off, nobody looks for a USB fault.
  handle(
    'usbRefused',
    async () => settings.settingValue(PRINTER_SOURCE_USB) && (await findUsbFault()) === 'refused',
  );
  handle('printerGenerateSystemOptions', async (name) => {
    const { printerManager } = await services;
    return printerManager?.preview.targets.generateSystemPrinterSettings(name) ?? null;
  });
  handle(
    'printerListPapers',
    async (name) => (await services).printerManager?.preview.targets.listPapers(name) ?? [],
  );
  handle('printerNotFound', async (id, window) => {
    if (settings.settingValue('PRINTER_IGNORE_MISSING')) return;
    // It may be found only now.
    if (await (await services).printerManager?.lists(id)) return;
    const { response } = await (await context.shell).messageBox(window, {
      type: 'warning',
      title: 'Printer Not Found',
      message: `Could not find printer with ID ${id}. This error can be ignored if this printer is not connected.`,
      buttons: ['Dismiss', 'Ignore Missing'],
      defaultId: 0,
      cancelId: 0,
    });
    // Buttons count from 0, so 1 is 'Ignore Missing'. Closing the box gives cancelId 0 and leaves
    // the setting as it was.
    if (response !== 1) return;
    settings.store({ PRINTER_IGNORE_MISSING: true });
    syncSettingsToAll(context);
  });
  handle('resetPrinter', (id) => startupCallbacks.resetPrinter?.(id));
};
