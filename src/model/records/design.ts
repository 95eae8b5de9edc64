import { defineRecord } from '../../lib/record';
import type { Values } from '../../lib/values';
import { DefeatWhite, DITHER_KIND_PRINT_DEFAULT, DPI_300, DPI_MODE, PrintLogFormatFixed } from '../constants';

/** Every record made without times carries the moment the process started. */
const startTime = Date.now();

/** Outline of a barbell-shaped label. */
export interface LabelShapeRecord {
  readonly rotate: boolean;
  readonly barWidth: string | null;
  readonly barHeight: string | null;
  readonly tWidth: string | null;
  /** Radius of the inner corners as a fraction of half the label's height. */
  readonly inRadiusPercent: number | null;
}
export const LabelShapeRecord = defineRecord<LabelShapeRecord>({
  rotate: false,
  barWidth: null,
  barHeight: null,
  tWidth: null,
  inRadiusPercent: null,
});

/** A design's label settings. Measures are decimal texts in the design's unit. */
export interface LabelConfigRecord {
  readonly rulerEnabled: boolean;
  readonly showGrid: boolean;
  readonly snapToGrid: number;
  readonly printLabelBackground: boolean;
  readonly restrictColors: boolean;
  readonly fullSVG: boolean;
  readonly heightMeasure: string;
  readonly widthMeasure: string;
  readonly roundPercent: number;
  readonly shape: LabelShapeRecord;
  /** Raw SVG drawn as the label's outline. */
  readonly backgroundImage: string | null;
  readonly dpi: number;
  readonly rotate: boolean;
  readonly rotate180: boolean;
  readonly metric: boolean;
  /** The design's printer settings, by the keys of constants/printerKeys. */
  readonly printerConfig: Values;
  readonly ditherKind: string;
  readonly ditherConfig: Values;
  readonly originX: string;
  readonly originY: string;
  readonly userContinuous: boolean;
  readonly autosizeOnPrint: boolean;
  readonly marginTopMultiplier: number;
  readonly marginBottomMeasure: string | number;
  /** The locale in which the design's values were typed; undefined in designs that don't say. */
  readonly valuesLocale: string | undefined;
}
export const LabelConfigRecord = defineRecord<LabelConfigRecord>({
  rulerEnabled: false,
  showGrid: false,
  snapToGrid: 0,
  printLabelBackground: false,
  restrictColors: false,
  fullSVG: false,
  heightMeasure: '1',
  widthMeasure: '2.625',
  roundPercent: 0.05,
  shape: LabelShapeRecord(),
  backgroundImage: null,
  dpi: 300,
  rotate: false,
  rotate180: false,
  metric: false,
  printerConfig: { [DPI_MODE]: DPI_300 },
  ditherKind: DITHER_KIND_PRINT_DEFAULT,
  ditherConfig: {},
  originX: 'left',
  originY: 'top',
  userContinuous: false,
  autosizeOnPrint: true,
  marginTopMultiplier: 0,
  marginBottomMeasure: 0,
  valuesLocale: undefined,
});

/** One object of the canvas, kept beside the canvas library's own object. */
export interface CanvasObjectRecord {
  readonly id: string;
  readonly type: string;
  readonly config: Values;
  /** The serialised object of the canvas library. */
  readonly fabricRep: Values;
  readonly selected: boolean;
  readonly highlighted: boolean;
  readonly editing: boolean;
  readonly hideOnPrint: boolean;
  readonly hiddenUnlessSelected: boolean;
}
export const CanvasObjectRecord = defineRecord<CanvasObjectRecord>({
  id: '',
  type: '',
  config: {},
  fabricRep: {},
  selected: false,
  highlighted: false,
  editing: false,
  hideOnPrint: false,
  hiddenUnlessSelected: false,
});

export interface VariableRecord {
  readonly name: string;
  readonly kind: string | null;
  readonly value: unknown;
  readonly inUse: boolean;
  readonly dataBacked: boolean;
  /** Settings of the kind; key/value tables are ordered maps. */
  readonly config: Values;
}
export const VariableRecord = defineRecord<VariableRecord>({
  name: '',
  kind: null,
  value: null,
  inUse: true,
  dataBacked: false,
  config: {},
});

/** Where a design's rows come from. */
export interface DataSourceRecord {
  readonly id: string;
  readonly resource: string;
  readonly config: Values;
  readonly sharedConfig: Values;
  readonly createdAt: number;
  readonly updatedAt: number;
}
export const DataSourceRecord = defineRecord<DataSourceRecord>({
  id: 'TBD',
  resource: '',
  config: {},
  sharedConfig: {},
  createdAt: startTime,
  updatedAt: startTime,
});

/** A cell of imported rows that was corrected in the program's table. */
export interface CorrectionRecord {
  /** The row's index; null while its source doesn't have it. */
  readonly row: number | null;
  readonly column: string;
  /** What the source says there; null in a row that it never had. */
  readonly source: string | null;
  readonly value: string;
  /** The row as the source had it, by which it is known when it comes back. */
  readonly home: Readonly<Record<string, string>> | null;
}

/** A design's imported data and how it is imported. */
export interface ImportRecord {
  readonly editing: boolean;
  readonly selecting: boolean;
  /** Names a state of the rows: another one than the file's is a change to save. */
  readonly renderUid: string | null;
  /** Column names, each the compound name of a variable. */
  readonly header: readonly string[];
  readonly data: readonly Readonly<Record<string, string>>[];
  readonly selectedRow: number;
  /** Path of the data file in designs written before `dataSource` existed. */
  readonly source: string | null;
  readonly dataSource: DataSourceRecord | null;
  readonly timestamp: number;
  readonly autoImport: boolean;
  readonly batchPath: string | null;
  readonly matchFromStart: boolean;
  readonly caseSensitive: boolean;
  readonly sortField: string | null;
  readonly sortDir: string | null;
  readonly corrections: readonly CorrectionRecord[];
  /** Columns that the label showed, and that the list has no longer. No file holds them. */
  readonly lostColumns: readonly string[];
  /** The followed file has no rows by now: these are older ones. No file holds it. */
  readonly isEmpty: boolean;
}
export const ImportRecord = defineRecord<ImportRecord>({
  editing: false,
  selecting: false,
  renderUid: null,
  header: [],
  data: [],
  selectedRow: -1,
  source: null,
  dataSource: null,
  timestamp: 0,
  autoImport: true,
  batchPath: null,
  matchFromStart: false,
  caseSensitive: false,
  sortField: null,
  sortDir: null,
  corrections: [],
  lostColumns: [],
  isEmpty: false,
});

export interface CanvasRecord {
  /** Bottom first. */
  readonly objects: readonly CanvasObjectRecord[];
  /** The serialised canvas; its `objects` are in the same order as the records above. */
  readonly fabricRep: Values;
  /** Changes with every edit. */
  readonly stateUuid: string;
  readonly drawing: boolean;
  readonly lockMovement: boolean;
  /** The label's colour. */
  readonly fill: string;
  readonly ink: string;
  /** In the order in which their values are resolved. */
  readonly variables: readonly VariableRecord[];
  /** The same variables in the user's order. */
  readonly variablesCached: readonly VariableRecord[];
  /** Not above 0: the label is fitted to the view. */
  readonly zoom: number;
  /** Imported data of designs written before it moved out of the canvas. */
  readonly import: ImportRecord | null;
}
export const CanvasRecord = defineRecord<CanvasRecord>({
  objects: [],
  fabricRep: { objects: [] },
  stateUuid: crypto.randomUUID(),
  drawing: false,
  lockMovement: false,
  fill: DefeatWhite,
  ink: '#000000',
  variables: [],
  variablesCached: [],
  zoom: -1,
  import: null,
});

export interface PrintLogRecord {
  readonly editing: boolean;
  readonly enabled: boolean;
  readonly path: string | null;
  readonly filename: string | null;
  readonly format: string;
  readonly js: string | null;
}
export const PrintLogRecord = defineRecord<PrintLogRecord>({
  editing: false,
  enabled: false,
  path: null,
  filename: null,
  format: PrintLogFormatFixed,
  js: null,
});

export interface LiveStateRecord {
  readonly enabled: boolean;
  readonly topic: string;
}
export const LiveStateRecord = defineRecord<LiveStateRecord>({ enabled: false, topic: '' });
