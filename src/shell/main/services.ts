/*
 * Gathers the fonts, then sets up the printers, which look their fonts up in that result. It also
 * fills the startup callbacks through which later changes of settings reach the running printer
 * manager. Trouble with the printers is logged and leaves null, while a failure to get fonts from
 * either source fails the whole start.
 */
import { release, version } from 'node:os';
import { join } from 'node:path';
import { isHeadless } from '../../desktop/main/browser';
import { folders } from '../../desktop/main/folders';
import { openExternal } from '../../desktop/main/openExternal';
import { PagePrinter } from '../../desktop/main/pagePrinter';
import { USBManager } from '../../drivers/usb/manager';
import { getVersionDevSafe } from '../../lib/identity';
import { PRINTER_SOURCE_USB } from '../../model/constants';
import { printerSwitches } from '../../model/printerGroups';
import type { FontEntry, FontMapRecord } from '../../model/records';
import type { PrinterManager } from '../../printers/manager';
import { fontGlob, fontMapForRawFonts } from './fontCatalogue';
import { scanSystemFonts } from './fontCatalogueScanner';
import { fontDiagnosticLog, initFontDiagnosticLog } from './fontDiagnosticLog';
import { type MainContext, showErrorBox } from './mainContext';
import type { SettingsStore } from './settings';
import { checkUsb } from './usbAvailability';

/** What every window needs before it can work. */
export interface Services {
  /**
   * The application's own fonts, or those of the system when its own can't be had.
   */
  readonly fonts: FontMapRecord;
  /** Null when the printers could not be set up; the application then runs without them. */
  readonly printerManager: PrinterManager | null;
}

export const startServices = async (context: MainContext): Promise<Services> => {
  const fonts = await scanFonts(context.settings);
  const printerManager = await startPrinters(context, fonts).catch((error: Error) => {
    console.error('main printerManager error:', error);
    return null;
  });
  return { fonts, printerManager };
};

const scanFonts = async (settings: SettingsStore): Promise<FontMapRecord> => {
  const { logs, userData } = folders();
  initFontDiagnosticLog(logs);
  // Notes the locale from the settings beside the one that Intl resolves, as the two can differ.
  fontDiagnosticLog('environment', {
    appLocale: settings.settingValue('locale'),
    appVersion: getVersionDevSafe(),
    architecture: process.arch,
    locale: Intl.DateTimeFormat().resolvedOptions().locale,
    osRelease: release(),
    platform: process.platform,
    systemVersion: version(),
    userData,
  });
  try {
    // The await matters: without it a rejection would pass by the catch, and the system's fonts
    // would never be tried.
    return await fontGlob();
  } catch (error) {
    console.error('The application has no fonts of its own, using those of the system:', error);
    return fontMapForRawFonts(await scanSystemFonts());
  }
};

/**
 * Everything here, loading the printer code included, rejects into the catch of the caller. The
 * callbacks are set near the end, so a setup that fails earlier leaves them as they were, and the
 * settings handlers skip those that are unset.
 */
const startPrinters = async (context: MainContext, fonts: FontMapRecord): Promise<PrinterManager> => {
  const { settings, startupCallbacks, windowManager } = context;
  const { setupManager } = await import('../../printers/setup');
  const pagePrinter = new PagePrinter();
  const manager = setupManager({
    getFont: (key) => fontFor(fonts, key),
    userDataPath: folders().userData,
    programs: join(import.meta.dirname, '../../external'),
    openFile: (path) => showDocument(context, path),
    printPage: (...page) => pagePrinter.print(...page),
    // Looked up at the time of the trouble, so the callback may be set after the manager is made.
    onTrouble: (label, text) => startupCallbacks.printTrouble?.(label, text),
  });
  manager.setPrintSettings(settings.settingValue('printerSettings'));
  // Each switch is both the name of a source and the key of its setting.
  for (const source of printerSwitches) manager.setSourceEnabled(source, settings.settingValue(source));
  // With USB switched off, neither the worker is warmed up nor the check made. The start doesn't
  // wait for the check.
  if (settings.settingValue(PRINTER_SOURCE_USB)) {
    USBManager.getInstance().prewarmGlobalWorker();
    void checkUsb(context);
  }
  // Windows get null when the error names nothing.
  manager.onError = (name) => windowManager.sendAll('usbError', name ?? null);
  startupCallbacks.printerSettingsChanged = (all) => manager.setPrintSettings(all);
  startupCallbacks.resetPrinter = (id) => manager.resetPrinter(id);
  // The settings handler has stored the switch before it calls this, which only brings the running
  // manager in line. USB is checked when it is switched on, not when it is switched off.
  startupCallbacks.switchPrinterSource = (source, enabled) => {
    manager.setSourceEnabled(source, enabled);
    if (source === PRINTER_SOURCE_USB && enabled) void checkUsb(context);
  };
  return manager;
};

/** Without a program for PDF files a finished print would seem to do nothing. */
const showDocument = async (context: MainContext, path: string): Promise<void> => {
  // A headless run gets no error box.
  if ((await openExternal(path)) || isHeadless(process.argv)) return;
  await showErrorBox(context, 'PDF can not be shown', `No program opened the finished document:\n${path}`);
};

/** The font with that id, else the first one of the family with that name. */
const fontFor = ({ data, familyToID }: FontMapRecord, key: string): FontEntry | null =>
  data[key] ?? data[familyToID[key]?.[0] ?? ''] ?? null;
