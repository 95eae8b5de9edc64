import { defineRecord } from '../../lib/record';
import type { Values } from '../../lib/values';
import { SCALE_STATE_UNKNOWN } from '../constants';

/** Margins that a printer can't print, in dots. */
export interface UnprintableAreaRecord {
  readonly top: number;
  readonly bottom: number;
  readonly left: number;
  readonly right: number;
}
export const UnprintableAreaRecord = defineRecord<UnprintableAreaRecord>({
  top: 0,
  bottom: 0,
  left: 0,
  right: 0,
});

/** One printer as its source reports it, with the user's settings for it laid over. */
export interface PrinterRecord {
  readonly id: string;
  readonly name: string;
  readonly manufacturer: string | null;
  readonly nickname: string | null;
  readonly networkShare: boolean;
  readonly busy: boolean;
  readonly notResponding: boolean;
  readonly dpi: number;
  readonly unprintable: UnprintableAreaRecord;
  readonly error: string | null;
  /** true: continuous media; false: die-cut labels; null: the printer can't tell, the user chooses. */
  readonly continuous: boolean | null;
  readonly mediaLengthDots: number | null;
  readonly mediaWidthDots: number | null;
  /** The widest raster row the printer takes, in bytes. */
  readonly maxWidthBytes: number | null;
  /** The dots of a print head that begins at the label's left edge and may be narrower than labels. */
  readonly headDots: number | null;
  /** What the printer can do: a setting's key with its allowed values, a feature's or command's key with a flag. */
  readonly defaultConfig: Values;
  readonly version: string | null;
}
export const PrinterRecord = defineRecord<PrinterRecord>({
  id: '',
  name: '',
  manufacturer: null,
  nickname: null,
  networkShare: false,
  busy: false,
  notResponding: false,
  dpi: 0,
  unprintable: UnprintableAreaRecord(),
  error: null,
  continuous: null,
  mediaLengthDots: null,
  mediaWidthDots: null,
  maxWidthBytes: null,
  headDots: null,
  defaultConfig: { tuneableX: false, tuneableY: false },
  version: null,
});

/** One request to run a printer command such as a calibration. */
export interface PrintCommandRecord {
  readonly id: string;
  readonly printer: PrinterRecord;
  readonly config: Values;
  readonly command: string;
}
export const PrintCommandRecord = defineRecord<PrintCommandRecord>({
  id: '',
  printer: PrinterRecord(),
  config: {},
  command: '',
});

/** A part of a label's picture, in its dots. */
export interface PictureArea {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface PrintJobRecord {
  /** The reference of a remote command, else a random UUID. */
  readonly id: string;
  /** Name of the window that sent the job, set by the main process. */
  readonly window: string | null;
  readonly printer: PrinterRecord;
  /** The printable picture in its window: RGBA, rows from the top. */
  readonly image: Uint8Array | null;
  /** The picture for its printer where it is in one colour: one bit a dot. */
  readonly dots?: Uint8Array;
  /** The same in colours (`packChangedDots`). `printJobPixels` reads both. */
  readonly changes?: Uint8Array;
  /** The same in colours that are only put into a PDF document. */
  readonly jpeg?: Uint8Array;
  /** Where photos show on a picture whose colours become inks. */
  readonly photos?: readonly PictureArea[];
  /** File that carries the picture between processes; the window that wrote it deletes it. */
  readonly tempFile: string | null;
  readonly imageWidth: number;
  readonly imageHeight: number;
  /** The label's exact size in inches, which its picture's whole dots round up; null when the picture has it. */
  readonly labelSize: { readonly width: number; readonly height: number } | null;
  /** The label as SVG, for full-colour vector output. */
  readonly svg: string | null;
  readonly config: Values;
  readonly copies: number;
  readonly totalCopies: number;
  /** Which of the label's equal copies this is, from 1, where each is a job of its own. */
  readonly copy?: { readonly number: number; readonly of: number };
  readonly retryCount: number;
  /** The page picture being filled when labels are composed onto sheet pages. */
  readonly multiLabelImageData: Uint8Array | null;
  readonly multiLabelCount: number;
  readonly pageCount: number;
  readonly isFirstLabel: boolean;
  readonly moreLabelsToPrint: boolean;
  /** The last label of a print of which others could not be drawn. */
  readonly lacksOthers?: boolean;
  readonly continuous: boolean;
  /** The values printed on this label, by compound name; on a composed page, those of its first label. */
  readonly variables: Values | null;
  /** By counter, the serial numbers that print here for the first time. */
  readonly numbers?: Values;
  /** Another program has asked for the label. */
  readonly isCommanded?: boolean;
  /** Whoever follows it doesn't sit at the window. */
  readonly isHidden?: boolean;
  /** The labels on a page. A document that places them by itself gets their pictures in one, one below the other. */
  readonly placed?: readonly PlacedLabel[];
  /** Vectors of the next labels, each of which gets a document of its own: all can be drawn together. */
  readonly ahead?: readonly Pick<PrintJobRecord, 'svg' | 'imageWidth' | 'imageHeight'>[];
}

export interface PlacedLabel extends Pick<PrintJobRecord, 'copies' | 'variables' | 'numbers'> {
  readonly svg?: string;
}
export const PrintJobRecord = defineRecord<PrintJobRecord>({
  id: '',
  window: null,
  printer: PrinterRecord(),
  image: null,
  tempFile: null,
  imageWidth: 0,
  imageHeight: 0,
  labelSize: null,
  svg: null,
  config: {},
  copies: 1,
  totalCopies: 1,
  retryCount: 0,
  multiLabelImageData: null,
  multiLabelCount: 0,
  pageCount: 0,
  isFirstLabel: false,
  moreLabelsToPrint: false,
  continuous: false,
  variables: null,
});

/** A job that its printer holds up while others print: it doesn't answer, or the job has failed there. */
export interface AsideJob {
  readonly job: PrintJobRecord;
  /** Why it failed there. */
  readonly error: string | null;
}

/** A window's print queue. */
export interface PrintQueueRecord {
  /** What stopped the queue; while set, no job starts. */
  readonly error: string | null;
  /** The user's pause, a print log that can't be written, or the fault of `job`: labels for other printers go on then. */
  readonly errorKind: 'pause' | 'log' | 'label';
  /** Why `job` waits although nothing is wrong. */
  readonly waitReason: string | null;
  readonly job: PrintJobRecord | null;
  readonly aside: readonly AsideJob[];
  readonly lastJob: PrintJobRecord | null;
  /** The last one that the person at the window had asked for. */
  readonly lastAsked: PrintJobRecord | null;
  /** The sheet page being filled with labels. */
  readonly partialJob: PrintJobRecord | null;
  readonly queue: readonly PrintJobRecord[];
  /** Fraction of the current run rendered so far; null when nothing renders. */
  readonly spoolingProgress: number | null;
  readonly spoolingRemaining: number | null;
}
export const PrintQueueRecord = defineRecord<PrintQueueRecord>({
  error: null,
  errorKind: 'pause',
  waitReason: null,
  job: null,
  aside: [],
  lastJob: null,
  lastAsked: null,
  partialJob: null,
  queue: [],
  spoolingProgress: null,
  spoolingRemaining: null,
});

export interface ScaleRecord {
  readonly id: string;
  readonly name: string;
  readonly nickname: string | null;
  readonly value: number | null;
  readonly unit: string | null;
  readonly state: string;
  readonly error: string | null;
  readonly raw: unknown;
  readonly format: string | null;
}
export const ScaleRecord = defineRecord<ScaleRecord>({
  id: '',
  name: '',
  nickname: null,
  value: null,
  unit: null,
  state: SCALE_STATE_UNKNOWN,
  error: null,
  raw: null,
  format: null,
});
