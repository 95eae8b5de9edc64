import type { Shell } from '../../desktop/main/shell';
import { SharedOperations } from '../../lib/sharedOperations';
import type { Values } from '../../lib/values';
import type { TakenLabel } from '../../printers/preview/mockPrinter';
import type { HandleURL } from '../../remote/main/urlOpener';
import type { AppWindow } from './appWindow';
import type { SettingsStore } from './settings';
import type { WindowManager } from './windowManager';

/** What the parts of the main process share. Start-up makes the one there is. */
export interface MainContext {
  readonly shell: Promise<Shell>;
  readonly settings: SettingsStore;
  readonly windowManager: WindowManager;
  /** What other services do when a window asks for it. Each fills in its own entries when it starts. */
  readonly startupCallbacks: StartupCallbacks;
  readonly links: LinkHandling;
}

interface StartupCallbacks {
  switchMQTT?(enabled: boolean): void;
  switchHTTP?(enabled: boolean): void;
  switchPrinterSource?(source: string, enabled: boolean): void;
  /** The merged settings of all printers. */
  printerSettingsChanged?(settings: Readonly<Record<string, Values>>): void;
  pinnedChanged?(paths: readonly string[]): void;
  resetPrinter?(printerId: string): void;
  /** The program ends, and what is still printing with it. */
  endCommands?(printed: Promise<unknown>): Promise<void>;
  /** A printer of the system has taken a label and doesn't print it. */
  printTrouble?(label: TakenLabel, text: string): void;
  /** The user wants none of the labels that the window has still to print. */
  printsCancelled?(window: AppWindow): void;
}

/** How links and batch files are carried out; nothing takes them until that service has started. */
interface LinkHandling {
  /** Answers whether the text was a link that started something. */
  handleURLOpen?: HandleURL;
  openBatchFile?(path: string): Promise<unknown>;
}

const openBoxes = new SharedOperations();

/**
 * Shows the user what went wrong, in the window used last or in one of its own. Other programs may cause the same
 * failure every second: what the user has still to read isn't shown again.
 */
export const showErrorBox = (context: MainContext, title: string, content: string): Promise<void> => {
  // What follows can hold what labels say.
  console.error(`${title}: ${content.split('\n', 1)[0]}`);
  return openBoxes.run(`${title}: ${content}`, async () => {
    const shell = await context.shell;
    // The box would stay behind a window that is just opening.
    await context.windowManager.allOpened();
    await shell.messageBox(null, { type: 'error', title, message: content });
  });
};

/** Sends the settings to every window after a change. */
export const syncSettingsToAll = ({ settings, windowManager }: MainContext): void =>
  windowManager.sendAll('settings', settings.settingsSnapshot());
