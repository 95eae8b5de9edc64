import { defineRecord } from '../../lib/record';
import type { Values } from '../../lib/values';
import {
  DEFAULT_FONT_ID,
  DEFAULT_WINDOW_HEIGHT,
  DEFAULT_WINDOW_WIDTH,
  RENDER_COUNT_LOADING,
} from '../constants';
import {
  CanvasRecord,
  type DataSourceRecord,
  ImportRecord,
  LabelConfigRecord,
  LiveStateRecord,
  PrintLogRecord,
} from './design';
import { type PrinterRecord, PrintQueueRecord, type ScaleRecord } from './printing';

const startTime = Date.now();

/** One font of the catalogue. */
export interface FontEntry {
  readonly uuid: string;
  /** The older id of the same font, which designs store. */
  readonly v1: string;
  readonly name: string;
  readonly computedStyle: 'italic' | 'normal';
  readonly raw: FontDescription;
  /** On the entry under the older id: the other id. */
  readonly canonical: string | null;
}

/** One face as the font scanner describes it. */
export interface FontDescription {
  readonly path: string;
  readonly postscriptName: string;
  readonly family: string;
  readonly style: string;
  readonly weight: number;
  readonly width: number;
  readonly italic: boolean;
  readonly monospace: boolean;
  readonly kind?: string;
}

export interface FontMapRecord {
  readonly data: Readonly<Record<string, FontEntry>>;
  readonly familyToID: Readonly<Record<string, readonly string[]>>;
  readonly idToBoldID: Readonly<Record<string, string>>;
  readonly sorted: readonly string[];
}
export const FontMapRecord = defineRecord<FontMapRecord>({
  data: {},
  familyToID: {},
  idToBoldID: {},
  sorted: [],
});

export interface WindowBoundsRecord {
  readonly x: number | undefined;
  readonly y: number | undefined;
  readonly width: number;
  readonly height: number;
}
export const WindowBoundsRecord = defineRecord<WindowBoundsRecord>({
  x: undefined,
  y: undefined,
  width: DEFAULT_WINDOW_WIDTH,
  height: DEFAULT_WINDOW_HEIGHT,
});

export interface ScrollBoundsRecord {
  readonly scrollLeft: number;
  readonly scrollTop: number;
}
export const ScrollBoundsRecord = defineRecord<ScrollBoundsRecord>({ scrollLeft: -1, scrollTop: -1 });

/** Path of a design to its metadata; `pngUrl` holds its small picture. */
export type DocumentsMeta = Readonly<Record<string, { readonly pngUrl?: string }>>;

export interface UIStateRecord {
  readonly windowName: string;
  readonly pinnedDocs: readonly string[];
  readonly pinnedDocsMeta: DocumentsMeta;
  readonly recentDocs: readonly string[];
  readonly recentDocsMeta: DocumentsMeta;
  /** 0 Label, 1 Design, 2 Data, 3 Print. */
  readonly tabIndex: number;
  readonly dataTabIndex: number;
  /** The open pane of the settings and help modal; null when it is closed. */
  readonly helpSettingsIndex: number | null;
  readonly gpuEnabled: boolean;
  /** The window's busy counter. */
  readonly renderCount: number;
  readonly usbAvailable: boolean;
  readonly usbError: string | null;
  readonly formPrintOnEnter: boolean;
  readonly formPrintOnEnterOnlyLast: boolean;
  readonly formPrintCopyVariable: string | null;
  readonly formPrintSetsVariable: string | null;
  readonly formClearOnPrint: boolean;
  readonly takePhotoIfMissingOnPrint: boolean;
  readonly frozen: boolean;
  readonly hideTabs: boolean;
  readonly windowBounds: WindowBoundsRecord;
  readonly scrollBounds: ScrollBoundsRecord;
  readonly showDimensions: boolean;
}
export const UIStateRecord = defineRecord<UIStateRecord>({
  windowName: '',
  pinnedDocs: [],
  pinnedDocsMeta: {},
  recentDocs: [],
  recentDocsMeta: {},
  tabIndex: 1,
  dataTabIndex: 0,
  helpSettingsIndex: null,
  gpuEnabled: false,
  renderCount: RENDER_COUNT_LOADING,
  usbAvailable: true,
  usbError: null,
  formPrintOnEnter: true,
  formPrintOnEnterOnlyLast: false,
  formPrintCopyVariable: null,
  formPrintSetsVariable: null,
  formClearOnPrint: false,
  takePhotoIfMissingOnPrint: true,
  frozen: false,
  hideTabs: false,
  windowBounds: WindowBoundsRecord(),
  scrollBounds: ScrollBoundsRecord(),
  showDimensions: false,
});

/** The content of a design file, and a window's record of the last save. */
export interface AppSavedRecord {
  readonly version: string | null;
  readonly path: string;
  readonly labelConfig: LabelConfigRecord;
  readonly canvasRecord: CanvasRecord;
  readonly ui: UIStateRecord;
  readonly live: LiveStateRecord;
  readonly hashes: Values;
  readonly printerId: string;
  readonly printerNickname: string | null;
  readonly printerName: string | null;
  readonly dataImport: ImportRecord;
  readonly printLog: PrintLogRecord;
  /** Where pictures are looked for that don't lie beside the design: it was saved from there. */
  readonly pictureFolders: readonly string[];
}
export const AppSavedRecord = defineRecord<AppSavedRecord>({
  version: null,
  path: '',
  labelConfig: LabelConfigRecord(),
  canvasRecord: CanvasRecord(),
  ui: UIStateRecord(),
  live: LiveStateRecord(),
  hashes: {},
  printerId: '',
  printerNickname: null,
  printerName: null,
  dataImport: ImportRecord(),
  printLog: PrintLogRecord(),
  pictureFolders: [],
});

export interface OtaStateRecord {
  readonly enabled: boolean;
  readonly checkingForOta: boolean;
  readonly checkTimestamp: number;
  readonly updateAvailable: boolean | null;
  readonly latestVersion: string | null;
  readonly currentVersion: string;
  readonly progress: number;
}
export const OtaStateRecord = defineRecord<OtaStateRecord>({
  enabled: false,
  checkingForOta: false,
  checkTimestamp: 0,
  updateAvailable: null,
  latestVersion: null,
  currentVersion: '',
  progress: 0,
});

/** The application's settings as a window sees them; the main process holds the stored values. */
export interface SettingsRecord {
  readonly mqttEnabled: boolean;
  readonly mqttError: string | null;
  readonly httpEnabled: boolean;
  readonly httpError: string | null;
  readonly httpPort: number;
  readonly mqttPort: number;
  readonly locale: string;
  readonly eulaAcceptedTs: number | string | null;
  readonly trackUsage: boolean;
  readonly trackUsageTs: number;
  readonly rulerEnabled: boolean;
  readonly showGrid: boolean;
  readonly snapToGrid: number;
  /** Always null: no access token leaves the main process. */
  readonly googleApiTokens: null;
  readonly metric: boolean;
  readonly fullColor: boolean;
  readonly defaultPrinter: string | null;
  readonly defaultDPI: number;
  readonly scaleSupportFTDI: boolean;
  readonly PRINTER_SOURCE_USB: boolean;
  readonly PRINTER_SOURCE_SYSTEM: boolean;
  readonly PRINTER_SOURCE_NETWORK_IPP: boolean;
  readonly PRINTER_SOURCE_SHOW_HINTS: boolean;
  readonly PRINTER_IGNORE_MISSING: boolean;
  readonly RESTORE_WINDOW_SIZE: boolean;
  readonly DEFAULT_FONT: string;
  readonly SHOW_DIMENSIONS: boolean;
}
export const SettingsRecord = defineRecord<SettingsRecord>({
  mqttEnabled: false,
  mqttError: null,
  httpEnabled: false,
  httpError: null,
  httpPort: 11180,
  mqttPort: 1883,
  locale: '',
  eulaAcceptedTs: -1,
  trackUsage: true,
  trackUsageTs: startTime,
  rulerEnabled: false,
  showGrid: false,
  snapToGrid: 0,
  googleApiTokens: null,
  metric: false,
  fullColor: true,
  defaultPrinter: null,
  defaultDPI: 300,
  scaleSupportFTDI: false,
  PRINTER_SOURCE_USB: true,
  PRINTER_SOURCE_SYSTEM: true,
  PRINTER_SOURCE_NETWORK_IPP: true,
  PRINTER_SOURCE_SHOW_HINTS: true,
  PRINTER_IGNORE_MISSING: false,
  RESTORE_WINDOW_SIZE: true,
  DEFAULT_FONT: DEFAULT_FONT_ID,
  SHOW_DIMENSIONS: false,
});

/** What the main process finds out by itself. Windows change every other setting. */
export const REPORTED_SETTINGS = [
  'mqttError',
  'httpError',
  'httpPort',
  'mqttPort',
  'trackUsageTs',
  'googleApiTokens',
] as const;
export type ChangeableSettings = Omit<SettingsRecord, (typeof REPORTED_SETTINGS)[number]>;

/** The connection to another system, which sends rows through a push service. Windows never get its secrets. */
export interface AppIntegrationRecord {
  /** What its service says of the system, with its `id`. */
  readonly integration: Values | null;
  /** This computer as the service knows it: `id`, and `reference`, the spreadsheet that was downloaded. */
  readonly client: Values | null;
  /** By the user. */
  readonly accepted: boolean;
  /** Secret: the token of the link, until the user accepts. */
  readonly setup: string | null;
  /** Secret: a code that is good until the other side is there. */
  readonly otp: string | null;
  /** Secret: opens the channel. */
  readonly token: string | null;
  readonly connected: boolean;
  readonly subscribed: boolean;
  /** The other side is there, too. */
  readonly ready: boolean;
  /** When the last file was announced, in milliseconds since 1970. */
  readonly downloadedOn: number | null;
  readonly filePath: string | null;
}
export const AppIntegrationRecord = defineRecord<AppIntegrationRecord>({
  integration: null,
  client: null,
  accepted: false,
  setup: null,
  otp: null,
  token: null,
  connected: false,
  subscribed: false,
  ready: false,
  downloadedOn: null,
  filePath: null,
});

/** The canvas record with its undo history. */
export interface CanvasHistory {
  readonly past: readonly CanvasRecord[];
  readonly present: CanvasRecord;
  readonly future: readonly CanvasRecord[];
  /** The record as it stood when the history last took an entry: what the next entry stores. */
  readonly marker: CanvasRecord;
}

/** The printer that a design is made for, which may be switched off; without an id the design has none. */
export interface DesignPrinter extends Pick<PrinterRecord, 'id' | 'nickname'> {
  /** Its model, which older designs don't tell. */
  readonly name?: string | null;
}

export type DesignInFile = Pick<AppSavedRecord, 'labelConfig' | 'canvasRecord' | 'dataImport'>;

/** What the window compares with to find unsaved changes. */
export interface LastSave extends AppSavedRecord {
  /** What the file itself has, where the label has adapted to another printer that was chosen since. */
  readonly inFile?: DesignInFile;
}

/** One window's whole state, one field per slice of its store. */
export interface AppStateRecord {
  /** What the window prints on: the design's printer, or another one while that isn't there. */
  readonly selectedPrinter: PrinterRecord | null;
  /** Null as long as nobody has touched a new design. */
  readonly designPrinter: DesignPrinter | null;
  readonly printers: readonly PrinterRecord[];
  readonly printQueue: PrintQueueRecord;
  readonly scales: readonly ScaleRecord[];
  readonly saved: LastSave | null;
  readonly labelConfig: LabelConfigRecord;
  readonly canvasRecord: CanvasHistory;
  readonly fonts: FontMapRecord;
  readonly ui: UIStateRecord;
  /** State of the screens' forms, by form name; its module gives it its shape. */
  readonly form: Values;
  readonly ota: OtaStateRecord;
  readonly live: LiveStateRecord;
  readonly settings: SettingsRecord;
  readonly dataImport: ImportRecord;
  readonly integrations: Readonly<Record<string, AppIntegrationRecord>>;
  readonly sharedImports: Readonly<Record<string, DataSourceRecord>>;
  readonly printLog: PrintLogRecord;
}
export const AppStateRecord = defineRecord<AppStateRecord>({
  selectedPrinter: null,
  designPrinter: null,
  printers: [],
  printQueue: PrintQueueRecord(),
  scales: [],
  saved: null,
  labelConfig: LabelConfigRecord(),
  canvasRecord: { past: [], present: CanvasRecord(), future: [], marker: CanvasRecord() },
  fonts: FontMapRecord(),
  ui: UIStateRecord(),
  form: {},
  ota: OtaStateRecord(),
  live: LiveStateRecord(),
  settings: SettingsRecord(),
  dataImport: ImportRecord(),
  integrations: {},
  sharedImports: {},
  printLog: PrintLogRecord(),
});
