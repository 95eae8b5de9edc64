import type {
  MessageBoxOptions,
  MessageBoxResult,
  OpenDialogOptions,
  OpenDialogResult,
  SaveDialogOptions,
  SaveDialogResult,
} from '../desktop/types';
import type { Values } from '../lib/values';
import type {
  OrderClaim,
  OrderFile,
  OrderOutcome,
  OrderPast,
  OrderState,
  OrderToGoOn,
  PrintedRows,
} from '../model/orders';
import type { ChangeableSettings, PrintCommandRecord, PrintJobRecord } from '../model/records';
import type { PlannedPrint } from '../model/rowRuns';
import type { SheetLayout, SheetTemplate } from '../model/sheets';
import type { TakenNumbers, WantedNumbers } from '../model/takenNumbers';

// What a window sends to the main process. A request is answered with a value or rejected with the text
// that the user should see; a notice is one-way. To add a message, add a line here, a handler in
// shell/main, and call `request` or `notify` where it is needed.

/** One request: its payload and its answer. */
export interface Request<Payload, Answer> {
  readonly payload: Payload;
  readonly answer: Answer;
}

/** What the main process knows of a window beside its bounds. */
export interface WindowMeta {
  readonly unsaved: boolean;
  /** A copy or a template, in which nobody has changed anything. */
  readonly isMereCopy?: boolean;
  readonly title?: string;
}

export interface NewWindowOptions {
  /** Id of the printer to select. */
  readonly printer?: string;
  readonly printerConfig?: Values;
  /** The page layout for the output mode that fills pages. */
  readonly sheetPayload?: SheetLayout & Partial<SheetTemplate>;
  readonly sharedImportId?: string;
  readonly integration?: string;
}

/** What a design changes on the disk. The places come from its file, which may be a stranger's. */
export interface DesignOutput {
  /** Path of the print log. */
  readonly log?: string | null;
  /** Folder of the pictures or PDF documents, as the design names it. */
  readonly labels?: string | null;
  /** Folder whose data files are printed and then removed. */
  readonly batch?: string | null;
  /** Data file whose values the web addresses of pictures hold. */
  readonly data?: string | null;
  /** The id of the command or order that it is for. Without one, a person has asked for it. */
  readonly command?: string;
}

export type Lifecycle = 'CMD_RECEIVED' | 'DESIGN_LOAD' | 'DESIGN_SETTLE' | 'PRINT_START' | 'PRINT_FINISH';

/** A window's report on a remote command. */
interface LifecycleStatus {
  readonly lifecycle: Lifecycle;
  /** None for a command that was received: the main process knows it. */
  readonly message?: string | Values;
  /** The command's id, which is also that of its print jobs. */
  readonly requestRef?: string;
}

/** Why a command failed. */
export interface CommandFailure {
  /** The command's id. */
  readonly requestRef?: string;
  readonly error: string;
  /** What is wrong with its variables, or some labels that can't be drawn: their sender hears of it once the others are out. */
  readonly kind?: 'warning' | 'labels missing';
}

export interface Requests {
  // Handshake
  loadStates: Request<void, void>;

  // Window and application
  windowMeta: Request<WindowMeta, void>;
  /** The design was saved under this path: opening it again finds this window. */
  windowFiledUnderPath: Request<string, void>;
  showHome: Request<void, void>;
  closeWindow: Request<void, void>;
  quitNow: Request<void, void>;
  otaCheckForUpdates: Request<void, void>;
  otaDownload: Request<void, void>;
  otaCancel: Request<void, void>;
  /** Ends the program and starts the new release with the same designs. */
  otaInstall: Request<void, void>;

  // Documents
  recentDocumentAdded: Request<{ filePath: string; pngUrl?: string }, void>;
  recentDocumentRemoved: Request<string, void>;
  pinToggled: Request<string, void>;
  pinnedOrderChanged: Request<{ from: number; to: number }, void>;
  openDesign: Request<{ filePath: string; replaceIfMissing?: boolean }, void>;
  openTemporaryCopy: Request<string, void>;
  duplicateAndOpen: Request<string, void>;
  openDocumentDialog: Request<void, void>;
  newWindow: Request<NewWindowOptions, void>;

  // Serial numbers. `design` is the path of the design's file, empty for one without.
  /** For the design's counters, in their order. Fails when the numbers could print twice. */
  takeNumbers: Request<
    {
      readonly design: string;
      /** Where a design lay that was just opened, on whichever computer, when it was saved. */
      readonly savedAs?: string | null;
      readonly wanted: readonly WantedNumbers[];
    },
    readonly TakenNumbers[]
  >;
  /** No printer got them. Answers the next new number of each series. */
  returnNumbers: Request<
    { design: string; returned: readonly { series: string; next: string; from: string }[] },
    readonly string[]
  >;

  // Orders: the files of the design's batch folder. Most fail when nobody can keep who prints which.
  /** Answers whether the folder's orders are this design's: the user is asked when another open one prints them. Null leaves it. */
  takeOrderFolder: Request<string | null, boolean>;
  /** Before anything of it prints. */
  claimOrder: Request<OrderFile | OrderToGoOn, OrderClaim>;
  /** Answers the claim as it is from then on; null when somebody else has taken the order over. */
  noteOrder: Request<
    {
      readonly order: OrderFile;
      readonly claim: string;
      readonly state: OrderState;
      readonly rows?: PrintedRows;
      /** The id of its print jobs. */
      readonly requestRef?: string;
    },
    string | null
  >;
  /** Waits for the last label of an order that prints, by the id of its jobs. Answers what is wrong, null for nothing. */
  orderEnded: Request<string, string | null>;
  /** What came out of an order that this computer had when the program ended; null when nobody here knows it. */
  outcomeOfOrder: Request<OrderFile, OrderOutcome | null>;
  /** Removes the file once nobody prints it any more. */
  removeOrder: Request<OrderFile, void>;
  /** These files lay in the folder when the user chose it: they are his own, also when he saves them again. */
  keepOwnFiles: Request<readonly OrderFile[], void>;
  /** Of files that lie in one folder. What is in doubt is answered once. */
  pastOfOrders: Request<readonly OrderFile[], readonly OrderPast[]>;

  /** A Numbers file as CSV text. */
  numbersToCSV: Request<string, string>;

  // Files that people share online. Every window knows of the change before this is answered.
  /** The link as the user has it. */
  createSharedSource: Request<string, void>;
  /** By its id: downloads the file again. */
  refreshSharedSource: Request<string, void>;
  deleteSharedSource: Request<string, void>;

  // Other systems that send rows, by client id
  acceptIntegration: Request<string, void>;
  /** The files that it sent go with it. */
  deleteIntegration: Request<string, void>;

  // Settings
  setSetting: Request<
    { [K in keyof ChangeableSettings]: { key: K; value: ChangeableSettings[K] } }[keyof ChangeableSettings],
    void
  >;
  setPrinterSource: Request<{ source: string; enabled: boolean }, void>;

  // Printing
  runPrinterCommand: Request<PrintCommandRecord, void>;
  /** Printer id to its changed settings. */
  printerSettingsSet: Request<Readonly<Record<string, Values>>, void>;
  printerGenerateSystemOptions: Request<string, string | null>;
  printerListPapers: Request<string, readonly Values[]>;
  printerNotFound: Request<string, void>;
  /** Answers whether the design's print may write there. Another program's print is refused instead of asked for. */
  allowOutput: Request<DesignOutput, boolean>;
  /** The user has chosen the file for the window's design. */
  dataFileChosen: Request<string, void>;
  resetPrinter: Request<string, void>;
  /** Whether a USB printer is attached that this user may not use. */
  usbRefused: Request<void, boolean>;

  // Remote commands
  commandFailed: Request<CommandFailure, void>;
  lifecycleStatus: Request<LifecycleStatus, void>;

  // Clipboard and shell
  /** What was copied last in any window: JSON text of a canvas record with the objects and the variables they show. */
  storeSharedClipboard: Request<string, void>;
  readSharedClipboard: Request<void, string | null>;
  clipboardFilePaths: Request<void, readonly string[]>;
  messageBox: Request<MessageBoxOptions, MessageBoxResult>;
  errorBox: Request<{ title: string; content: string }, void>;
  /** Under which other computers reach this one. */
  networkAddresses: Request<void, readonly string[]>;
  saveData: Request<{ options: SaveDialogOptions; data: string }, void>;
  openDialog: Request<OpenDialogOptions, OpenDialogResult>;
  saveDialog: Request<SaveDialogOptions, SaveDialogResult>;
  showInFolder: Request<string, void>;
  showLogs: Request<void, void>;
  openLink: Request<string, void>;
  /** Answers whether the file could be opened. */
  openFile: Request<string, boolean>;
}

export interface NoticesToMain {
  windowSettled: void;
  quitCancelled: void;
  /** Its picture lies in its temporary file. */
  startPrintJob: PrintJobRecord;
  /** What a person begins to print; its jobs have this id. Sent again where a label of it can't be drawn. */
  printPlanned: PlannedPrint & { readonly id: string };
  cancelPrintJobs: void;
  /** These wait in the window, which shows the error, until the user resumes or cancels. By the ids of their jobs. */
  labelsWait: {
    readonly ids: readonly string[];
    readonly error: string;
    /** The user wants them to. */
    readonly isPaused: boolean;
  };
  /** The window has drawn all labels of a `remoteCommand`, or given it up. */
  commandEnded: void;
  /** Whether labels wait in the window, which would be lost with it. */
  printing: boolean;
}

export type RequestName = keyof Requests;
export type RequestPayload<N extends RequestName> = Requests[N]['payload'];
export type RequestAnswer<N extends RequestName> = Requests[N]['answer'];
export type NoticeToMainName = keyof NoticesToMain;
