/*
 * Types and builds the plain actions of a window's store. One table maps each action type to the
 * fields it carries; the type names, the union that `Dispatch` accepts, the creators below and the
 * handler tables of `createReducer` take their types from it. An action goes from a creator
 * through `dispatch` to the reducer of each slice, and a slice without a handler for it stays as
 * it is. The compiler therefore reports a wrong field, but not an action that no slice handles.
 */
import type {
  AppIntegrationRecord,
  CanvasHistory,
  CanvasRecord,
  DataSourceRecord,
  DesignPrinter,
  FontMapRecord,
  ImportRecord,
  LabelConfigRecord,
  LastSave,
  LiveStateRecord,
  OtaStateRecord,
  PrinterRecord,
  PrintJobRecord,
  PrintLogRecord,
  PrintQueueRecord,
  ScaleRecord,
  SettingsRecord,
  UIStateRecord,
} from '../records';

/** Every plain action of a window with what it carries. */
export interface ActionFields {
  /**
   * The whole list: it replaces the former one, so a printer left out is gone from the state.
   */
  PRINTER_ENUMERATE_SUCCESS: { readonly results: readonly PrinterRecord[] };
  'selectedPrinter/PRINTER_SELECT': { readonly payload: PrinterRecord | null };
  DESIGN_PRINTER_UPDATE: { readonly printer: DesignPrinter | null };
  PRINTER_SET_PARTIAL_JOB: { readonly job: PrintJobRecord | null };
  /**
   * Puts the job and then its further copies at the end of the queue; none of them starts by this.
   */
  PRINTER_JOB_QUEUED: { readonly job: PrintJobRecord; readonly furtherCopies?: readonly PrintJobRecord[] };
  /**
   * Does nothing while a job is current or the queue is empty.
   */
  PRINTER_JOB_START_FROM_QUEUE: Nothing;
  /** The job that comes next in place of the current one. */
  PRINTER_JOB_SET_ASIDE: { readonly next: PrintJobRecord };
  /**
   * Has to be the very object that the state holds aside: it is compared by identity, and a copy
   * is ignored.
   */
  PRINTER_JOB_TAKE_UP: { readonly job: PrintJobRecord };
  /** Null while it is tried again. */
  PRINTER_JOB_ASIDE_FAILED: { readonly id: string; readonly error: string | null };
  /**
   * Only the id is compared. With `isGivenUp` the job leaves without being recorded as the last
   * one printed.
   */
  PRINTER_JOB_FINISHED: { readonly job: Pick<PrintJobRecord, 'id'>; readonly isGivenUp?: boolean };
  PRINTER_JOB_GIVEN_UP: { readonly id: string };
  PRINTER_JOB_WAITS: { readonly id: string; readonly reason: string | null };
  PRINTER_JOB_CLEAR_ALL: Nothing;
  /** The person at the window asks for another print. */
  PRINTER_JOB_SPOOLING: { readonly spoolingProgress: number | null; readonly spoolingRemaining?: number };
  /**
   * Without a kind it counts as 'pause'. An error of kind 'label' goes when the current job
   * finishes, others outlast it.
   */
  PRINTER_JOB_ERROR: { readonly error: string | null; readonly kind?: PrintQueueRecord['errorKind'] };
  SCALE_ENUMERATE_SUCCESS: { readonly results: readonly ScaleRecord[] };
  LABEL_CONFIG_UPDATE: { readonly config: LabelConfigRecord };
  CANVAS_UPDATE: CanvasChange;
  CANVAS_MINOR_UPDATE: CanvasChange;
  CANVAS_UNDO: Nothing;
  CANVAS_REDO: Nothing;
  /**
   * `before` is the history as read before the first of the steps. With past [A] and marker B
   * then, and past [A, B, C] and marker D now, the past becomes [A, B]: one undo leads from D to
   * B.
   */
  CANVAS_JOIN_STEPS: { readonly before: CanvasHistory };
  CANVAS_CLEAR_HISTORY: Nothing;
  FONT_UPDATE: { readonly fonts: FontMapRecord };
  DATA_IMPORT_UPDATE: { readonly dataImport: ImportRecord };
  INTEGRATIONS_UPDATE: { readonly integrations: Readonly<Record<string, AppIntegrationRecord>> };
  SHARED_IMPORT_UPDATE: { readonly sharedImports: Readonly<Record<string, DataSourceRecord>> };
  UI_UPDATE: { readonly record: UIStateRecord };
  SAVED_UPDATE: { readonly record: LastSave | null };
  OTA_UPDATE: { readonly record: OtaStateRecord };
  LIVE_UPDATE: { readonly record: LiveStateRecord };
  SETTINGS_UPDATE: { readonly record: SettingsRecord };
  PRINT_LOG_UPDATE: { readonly printLog: PrintLogRecord };
}

export interface CanvasChange {
  readonly record: CanvasRecord;
  /** Header of the imported data. */
  readonly header: readonly string[];
  /** The design's print quantities, which may refer to variables. */
  readonly printerCopies: unknown;
  readonly printerSets: unknown;
}

/**
 * Adds no field, so that `ActionOf` of such a type has just its `type`.
 */
type Nothing = Readonly<Record<never, never>>;
export type ActionType = keyof ActionFields;
export type ActionOf<T extends ActionType> = { readonly type: T } & ActionFields[T];
/**
 * A union with one member per type, so a check of `type` narrows the action to its fields.
 */
export type AppAction = { [T in ActionType]: ActionOf<T> }[ActionType];

/** Actions of the screens' forms, whose module brings their reducer. */
export interface FormAction {
  readonly type: `form/${string}`;
}

/**
 * `type` comes behind the fields, so nothing in them can replace it: PRINTER_JOB_GIVEN_UP({ id:
 * '7' }) gives { id: '7', type: 'PRINTER_JOB_GIVEN_UP' }.
 */
const withFields =
  <T extends ActionType>(type: T) =>
  (fields: ActionFields[T]): ActionOf<T> => ({ ...fields, type });

const plain =
  <T extends ActionType>(type: T) =>
  (): { readonly type: T } => ({ type });

export const PRINTER_ENUMERATE_SUCCESS = withFields('PRINTER_ENUMERATE_SUCCESS');
/**
 * Takes the printer itself and wraps it as `payload`, and its type bears a prefix that the name
 * lacks; null leaves no printer selected.
 */
export const PRINTER_SELECT = (
  printer: PrinterRecord | null,
): ActionOf<'selectedPrinter/PRINTER_SELECT'> => ({
  type: 'selectedPrinter/PRINTER_SELECT',
  payload: printer,
});
export const DESIGN_PRINTER_UPDATE = withFields('DESIGN_PRINTER_UPDATE');
export const PRINTER_SET_PARTIAL_JOB = withFields('PRINTER_SET_PARTIAL_JOB');
export const PRINTER_JOB_QUEUED = withFields('PRINTER_JOB_QUEUED');
export const PRINTER_JOB_START_FROM_QUEUE = plain('PRINTER_JOB_START_FROM_QUEUE');
export const PRINTER_JOB_SET_ASIDE = withFields('PRINTER_JOB_SET_ASIDE');
export const PRINTER_JOB_TAKE_UP = withFields('PRINTER_JOB_TAKE_UP');
export const PRINTER_JOB_ASIDE_FAILED = withFields('PRINTER_JOB_ASIDE_FAILED');
export const PRINTER_JOB_FINISHED = withFields('PRINTER_JOB_FINISHED');
export const PRINTER_JOB_GIVEN_UP = withFields('PRINTER_JOB_GIVEN_UP');
export const PRINTER_JOB_WAITS = withFields('PRINTER_JOB_WAITS');
export const PRINTER_JOB_CLEAR_ALL = plain('PRINTER_JOB_CLEAR_ALL');
export const PRINTER_JOB_SPOOLING = withFields('PRINTER_JOB_SPOOLING');
export const PRINTER_JOB_ERROR = withFields('PRINTER_JOB_ERROR');
export const SCALE_ENUMERATE_SUCCESS = withFields('SCALE_ENUMERATE_SUCCESS');
export const LABEL_CONFIG_UPDATE = withFields('LABEL_CONFIG_UPDATE');
/** Stores the canvas record as a step that can be undone. */
export const CANVAS_UPDATE = withFields('CANVAS_UPDATE');
/** Stores the canvas record outside the undo history. */
export const CANVAS_MINOR_UPDATE = withFields('CANVAS_MINOR_UPDATE');
export const CANVAS_UNDO = plain('CANVAS_UNDO');
export const CANVAS_REDO = plain('CANVAS_REDO');
/** Makes one step of all that were taken since the history was as given. */
export const CANVAS_JOIN_STEPS = withFields('CANVAS_JOIN_STEPS');
/** Makes the present canvas record the first state that can be returned to. */
export const CANVAS_CLEAR_HISTORY = plain('CANVAS_CLEAR_HISTORY');
export const FONT_UPDATE = withFields('FONT_UPDATE');
export const DATA_IMPORT_UPDATE = withFields('DATA_IMPORT_UPDATE');
export const INTEGRATIONS_UPDATE = withFields('INTEGRATIONS_UPDATE');
export const SHARED_IMPORT_UPDATE = withFields('SHARED_IMPORT_UPDATE');
export const UI_UPDATE = withFields('UI_UPDATE');
export const SAVED_UPDATE = withFields('SAVED_UPDATE');
export const OTA_UPDATE = withFields('OTA_UPDATE');
export const LIVE_UPDATE = withFields('LIVE_UPDATE');
export const SETTINGS_UPDATE = withFields('SETTINGS_UPDATE');
export const PRINT_LOG_UPDATE = withFields('PRINT_LOG_UPDATE');
