import type { Bounds } from '../desktop/types';
import type { Values } from '../lib/values';
import type {
  AppIntegrationRecord,
  DataSourceRecord,
  DocumentsMeta,
  FontMapRecord,
  OtaStateRecord,
  PrinterRecord,
  SettingsRecord,
} from '../model/records';
import type { NewWindowOptions } from './toMain';

// What the main process sends to windows. All of it is one-way; where the main process needs a reply,
// the window sends a message of its own (toMain.ts).

/** The name of the Home window; a design's window is named by its path or by a random identifier. */
export const HOME_WINDOW_ID = 'HOME_WINDOW_ID';

interface ApplicationGlobals {
  readonly userData: string;
  readonly computerName: string;
  readonly fontDiagLogDir?: string;
  readonly fontDiagFile?: string;
}

/** Each field that is present replaces that list. */
interface DocumentMeta {
  readonly pinnedDocs?: readonly string[];
  readonly pinnedDocsMeta?: DocumentsMeta;
  readonly recentDocs?: readonly string[];
  readonly recentDocsMeta?: DocumentsMeta;
}

/** What the Edit menu does on the label. */
export type EditCommand = 'undo' | 'redo' | 'cut' | 'copy' | 'paste' | 'duplicate' | 'selectAll';

export interface NoticesToWindow {
  // Load handshake, in this order
  windowName: string;
  applicationGlobals: ApplicationGlobals;
  settingsOnce: SettingsRecord;
  otaState: OtaStateRecord;
  documentLists: DocumentMeta;
  fontCatalogue: FontMapRecord;
  usbAvailability: boolean;
  printerList: readonly PrinterRecord[];
  usbError: string | null;
  /** Other systems that send rows, by client id; without their secrets. */
  integrations: Readonly<Record<string, AppIntegrationRecord>>;
  /** Files that people share online, by id. */
  sharedSources: Readonly<Record<string, DataSourceRecord>>;
  settleQuery: void;

  // Window
  windowBounds: Bounds;
  showSettings: void;
  showUpdates: void;
  savePrompt: true;

  // Menu commands
  menuSave: void;
  /** Path of a new empty temporary design file to save the copy to. */
  menuFileDuplicate: string;
  menuPrint: void;
  menuPrintLast: void;
  menuEdit: EditCommand;

  // Documents
  openDesign: string;
  openTemporaryDesign: { readonly path: string; readonly folder: string | null };
  /** The window had to be opened anew, and with it went what was not saved or not printed. */
  workLost: {
    readonly unsaved: boolean;
    readonly printing: boolean;
    /** What has come out of the prints that went with it. */
    readonly outcomes: readonly string[];
  };
  /** Stands in the window until the user has read it. */
  note: string;
  selectPrinter: NewWindowOptions;
  /** A data file that the program was started with. */
  importFile: string;
  loadIntegration: { readonly id: string };
  loadSharedSource: { readonly id: string };
  newDesign: void;
  loadPageLayout: string;
  printPDFs: { readonly paths: readonly string[]; readonly showError: boolean };

  // Settings
  settings: SettingsRecord;
  rerender: void;

  // Printing
  /** `isGivenUp`: before its printer had got anything of it. */
  jobFinished: { readonly id: string; readonly isGivenUp: boolean };
  /** Why a job waits although nothing is wrong; null when it goes on. */
  jobWaits: { readonly id: string; readonly reason: string | null };
  queueError: { readonly id: string; readonly error: string };
  scaleList: readonly Values[];

  // Remote commands
  remoteCommand: Values;
  /** Its id. Nobody waits for its labels any more. */
  stopCommand: string;

  // System
  power: 'suspend' | 'resume';
}

export type NoticeToWindowName = keyof NoticesToWindow;
