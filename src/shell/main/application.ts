/*
 * Wires the main process together: it builds one context of shell, settings and window manager,
 * hands it to the registrations that answer the pages' messages, and then opens what the program
 * was started with. Shell and services are promises that nothing here waits for, so the set-up
 * runs through in one go and what needs them waits on its own. A page that loads asks for its
 * state, is told what it needs once the services are there, and later reports that it has settled,
 * which releases the work held back for it. Uncaught errors, failed saves of settings and waking
 * from sleep are handled here for the whole run.
 */
import { randomUUID } from 'node:crypto';
import type { Server } from 'node:net';
import { join } from 'node:path';
import { isHeadless } from '../../desktop/main/browser';
import { folders } from '../../desktop/main/folders';
import { type Shell, startShell } from '../../desktop/main/shell';
import type { Start } from '../../desktop/main/singleInstance';
import { computerLocale, systemLocale } from '../../desktop/main/systemLocale';
import { dispatchMessage, handle, listen } from '../../messages/main/registry';
import { HOME_WINDOW_ID } from '../../messages/toWindow';
import { cleanupPreviewTempDir } from '../../printers/preview/oldPreviews';
import type { AppWindow } from './appWindow';
import { openSecondStart, openStart } from './commandLine';
import { registerDocumentHandlers } from './documents';
import { prepareExit } from './exit';
import { currentFontDiagFile } from './fontDiagnosticLog';
import { type Integrations, startIntegrations } from './integrations';
import { handleLoadState } from './loadHandshake';
import { configureMainLog, logWindowLine, reportUncaughtError, setupLogger } from './logging';
import { type MainContext, showErrorBox } from './mainContext';
import { didRequest } from './menuRequests';
import { buildMenu } from './menus';
import { registerOrderFolders } from './orderFolders';
import { registerOrders } from './orders';
import { registerOutputHandlers } from './outputFolders';
import { registerPrintedNumbers } from './printedNumbers';
import { registerPrintHandlers } from './printRequests';
import { registerProgram } from './registerProgram';
import { type Services, startServices } from './services';
import { SettingsStore } from './settings';
import { registerSettingsHandlers } from './settingsRequests';
import { registerSharedSources } from './sharedSources';
import { onWake } from './sleepWatch';
import { startRemote } from './startRemote';
import { registerSystemHandlers } from './systemRequests';
import { registerUpdates } from './updates/updateRequests';
import { WindowManager } from './windowManager';
import { firstPlace, homePlace } from './windowPlaces';
import { registerWindowHandlers } from './windowRequests';

const CLEANUP_MS = 15 * 60_000;

/** Starts the application with what its first start was given; the answer opens what later ones hand over. */
export const startApplication = (start: Start, instance: Server): ((later: Start) => Promise<void>) => {
  const { userData, logs } = folders();
  setupLogger(logs);
  configureMainLog();
  const settings = new SettingsStore(join(userData, 'Settings'), systemLocale(), computerLocale());
  // This is a promise: the pages' handlers below are registered without waiting for the browser to
  // be up.
  const shell = startShell({
    dataDir: join(userData, 'browser'),
    pages: join(import.meta.dirname, '../page'),
    headless: isHeadless(start.argv),
    firstPlace: firstPlace(settings, start),
    message: dispatchMessage,
  });
  // All registrations share this one object. Its links start empty, so the command line calls an
  // entry there only if it exists.
  const context: MainContext = {
    shell,
    settings,
    windowManager: new WindowManager(shell),
    startupCallbacks: {},
    links: {},
  };
  reportErrors(shell);
  const services = startServices(context);

  registerWindowHandlers(context);
  registerDocumentHandlers(context);
  registerSettingsHandlers(context);
  registerSystemHandlers(context);
  registerPrintHandlers(context, services);
  registerOutputHandlers(context);
  registerPrintedNumbers(context);
  registerOrders(context);
  registerOrderFolders(context);
  const sharedSources = registerSharedSources(context);
  const integrations = startIntegrations(context);
  startRemote(context, integrations);
  // The order of the list counts: a loading window hears of the shared sources first, then of
  // updates.
  registerHandshake(context, services, integrations, [sharedSources, registerUpdates(context)]);
  prepareExit(context, services, instance);
  registerMenu(context);
  prepareSettings(context);
  onWake(() => {
    // Nothing tells beforehand that the computer will sleep, so what pauses for it starts afresh.
    context.windowManager.sendAll('power', 'suspend');
    context.windowManager.sendAll('power', 'resume');
    void sharedSources.tell();
  });
  // Where many print, the program runs for weeks.
  const cleanUp = () =>
    cleanupPreviewTempDir().catch((error: Error) => console.warn(`cleanUp: ${error.message}`));
  setImmediate(cleanUp);
  // Every 900,000 ms, a quarter of an hour. Without unref the timer alone would keep the process
  // alive.
  setInterval(cleanUp, CLEANUP_MS).unref();
  // A run with a data folder of its own leaves the system as it is.
  if (!process.env.TAVREL_DATA)
    registerProgram(process.argv[1]).catch((error: Error) =>
      console.warn(`registerProgram: ${error.message}`),
    );

  // Stays last: the windows it opens need the handlers, the menu hook and the place of Home set
  // above. It isn't awaited, so a later start can be handed over while this one is still opening.
  openStart(context, start);
  return (later) => openSecondStart(context, later);
};

/** Errors that nothing catches are shown; what pages say on their console is logged. */
const reportErrors = (shell: Promise<Shell>): void => {
  shell.then((ready) => ready.on('console', (_, line) => logWindowLine(line))).catch(() => {});
  const report = (error: unknown) =>
    reportUncaughtError(error, async (box) => (await shell).messageBox(null, box));
  // With these two handlers Node no longer ends the process by itself on such an error.
  process.on('uncaughtException', report);
  process.on('unhandledRejection', report);
};

const registerHandshake = (
  { settings, windowManager }: MainContext,
  services: Promise<Services>,
  integrations: Integrations,
  /** What else a window is told while it loads. */
  others: readonly { tell(window: AppWindow): unknown }[],
): void => {
  let polling = false;
  handle('loadStates', async (_, id) => {
    const window = await windowManager.windowOf(id);
    if (!window) return;
    // False for a page's first load, as it has never settled. When a settled page loads again,
    // this also puts restoring its content, then the news of lost work, ahead of what already
    // waits.
    if (window.startLoading()) windowManager.onLost(window);
    window.tellBounds();
    // The first pages may have to wait here; their bounds were sent before, so those don't depend
    // on the services.
    const { fonts, printerManager } = await services;
    integrations.tell(window);
    // One after the other, and before the load state: if one fails, the page gets no state.
    for (const other of others) await other.tell(window);
    handleLoadState(window, settings, {
      fonts,
      fontDiagFile: currentFontDiagFile(),
      printers: printerManager?.initialRecords() ?? [],
      usbError: printerManager?.errorMessage ?? null,
    });
    // One polling serves all windows. Nothing is awaited between test and assignment, so two
    // windows that load at once can't both start it.
    if (polling) return;
    polling = true;
    printerManager?.beginPollingChanges((printers) => {
      windowManager.sendAll('printerList', printers);
      integrations.manager.updatePrinterList(printers);
    });
  });
  // Runs, in order, the callbacks that whenSettled has kept for this window.
  listen('windowSettled', async (_, id) => (await windowManager.windowOf(id))?.settle());
};

const registerMenu = (context: MainContext): void => {
  const platform = { mac: process.platform === 'darwin', development: process.env.TAVREL_DEV === '1' };
  context.windowManager.onNewWindow = (window) => {
    // Judged once, when the window is new; a later change of its name leaves the menu as it is.
    const options = { ...platform, isHome: window.name === HOME_WINDOW_ID };
    window.setMenu(buildMenu(options, (request) => didRequest(context, window, request)));
  };
};

const prepareSettings = (context: MainContext): void => {
  const { settings, windowManager } = context;
  windowManager.homeBounds = homePlace(settings);
  if (settings.fault) showErrorBox(context, 'Settings can not be read', settings.fault);
  // Each failed save is logged, but only the first one in a run shows a box.
  let told = false;
  settings.onSaveError = (error) => {
    console.error('settings:', error);
    if (!told)
      showErrorBox(
        context,
        'Settings can not be saved',
        `${error.message} Changed settings last until Tavrel ends.`,
      );
    told = true;
  };
  // Made once and then kept in the settings. It is stored after onSaveError is set, so that a
  // failure of this save has its handler, too.
  if (!settings.settingValue('trackerId')) settings.store({ trackerId: randomUUID() });
};
