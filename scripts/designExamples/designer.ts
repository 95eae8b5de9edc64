import { type FabricObject, type IText, Line, Rect } from 'fabric';
import type { LabelChange } from '../../src/actions/label/labelChanges';
import { changesForSheet } from '../../src/actions/label/sheetLabel';
import { resolveVariableStateForRow } from '../../src/actions/variables/variableValues';
import type { Values } from '../../src/lib/values';
import {
  COLOR_MODE,
  COLOR_MODE_FULL,
  ELEMENT_SHAPE_LINE,
  ELEMENT_SHAPE_SQUARE,
  PRINTER_COPIES,
  PRINTER_SETS,
  RENDER_COUNT_READY,
} from '../../src/model/constants';
import { appSavedRecordToJSON, savedRecordForState } from '../../src/model/designFile';
import {
  CanvasObjectRecord,
  CanvasRecord,
  DataSourceRecord,
  ImportRecord,
  LabelConfigRecord,
  ScrollBoundsRecord,
} from '../../src/model/records';
import { variableNamesFromString } from '../../src/model/references';
import type { SheetTemplate } from '../../src/model/sheets';
import {
  CANVAS_MINOR_UPDATE,
  DATA_IMPORT_UPDATE,
  FONT_UPDATE,
  getStore,
  LABEL_CONFIG_UPDATE,
  UI_UPDATE,
} from '../../src/model/store';
import { BarcodeHandler } from '../../src/render/barcodes/BarcodeHandler';
import { getUserCanvas } from '../../src/render/canvases';
import { convertKeyToColorWithState, HIDDEN_COLOR, INK_COLOR } from '../../src/render/colors';
import { PropertiesForCloning } from '../../src/render/fabricSetup';
import { BrowserFontManager } from '../../src/render/fonts/BrowserFontManager';
import { newDynamicImage, newImage } from '../../src/render/images/imageObjects';
import { badImageSvg } from '../../src/render/images/placeholder';
import { calculateLabelDimensions } from '../../src/render/labelDimensions';
import { renderStateToCanvas } from '../../src/render/renderStateToCanvas';
import { newText } from '../../src/render/text/newText';
import { changePtSize } from '../../src/render/text/pointSize';
import { prepareVariables } from '../../src/variables/libraries';

const POINTS_PER_INCH = 72;
const MM_PER_INCH = 25.4;
/** Where a text's first line stands, in font sizes below its top. */
const BASELINE = 1.13 * (1 - 0.222);

export interface Example {
  readonly name: string;
  readonly text: string;
  /** A PNG as a data URL. */
  readonly picture: string;
}

export interface TextStyle {
  readonly points: number;
  readonly font: string;
  readonly align?: 'left' | 'center' | 'right';
  /** A colour or a colour key; the ink when left out. */
  readonly color?: string;
  /** In thousandths of the font size. */
  readonly letterSpacing?: number;
  /** A longer text shrinks until it fills the width. */
  readonly fitsWidth?: boolean;
  readonly removeEmptyLines?: boolean;
}

export interface BarcodeStyle {
  /** Dots of the narrowest bar. */
  readonly module: number;
  /** Of the bars. */
  readonly height?: number;
  readonly includetext?: boolean;
}

let designs = 0;

/**
 * Draws a design with the makers that the editor uses. Lengths are in the label's unit, places count from its
 * top left corner.
 */
export class Designer {
  readonly #store = getStore();
  readonly #canvas = getUserCanvas();
  readonly #records: CanvasObjectRecord[] = [];
  readonly #variableSettings = new Map<string, Values>();
  readonly #dotsPerUnit: number;
  readonly #number = ++designs;
  #ids = 0;

  constructor(label: Partial<LabelConfigRecord>, sheet?: SheetTemplate, mockMode?: string) {
    const plain = LabelConfigRecord(label);
    const config = sheet ? changesForSheet(sheet, plain.metric, mockMode).reduce(withChange, plain) : plain;
    this.#store.dispatch(LABEL_CONFIG_UPDATE({ config }));
    this.#store.dispatch(FONT_UPDATE({ fonts: BrowserFontManager.getInstance().fonts! }));
    const { width, height } = calculateLabelDimensions(config);
    this.#dotsPerUnit = config.metric ? config.dpi / MM_PER_INCH : config.dpi;
    this.#canvas.clear();
    this.#canvas.setDimensions({ width, height });
    this.#canvas.setViewportTransform([1, 0, 0, 1, width / 2, height / 2]);
  }

  /** A table that the design holds itself; its first row shows. */
  data(header: readonly string[], rows: readonly (readonly string[])[]): void {
    const dataSource = DataSourceRecord({ id: 'table', resource: 'table', createdAt: 0, updatedAt: 0 });
    const data = rows.map((row) => Object.fromEntries(header.map((name, i) => [name, row[i]!])));
    const dataImport = ImportRecord({ header, data, selectedRow: 0, dataSource });
    this.#store.dispatch(DATA_IMPORT_UPDATE({ dataImport }));
  }

  /** Settings of a variable beside those of its kind. */
  setVariable(name: string, config: Values): void {
    this.#variableSettings.set(name, config);
  }

  /** `y` is the baseline of the first line; the box is `width` wide. */
  text(text: string, x: number, y: number, width: number, style: TextStyle): void {
    const { points, font, align = 'left', color = INK_COLOR, letterSpacing = 0, fitsWidth = false } = style;
    const { dpi } = this.#state.labelConfig;
    const context = this.#context();
    const record = newText(context, font, text);
    const object = this.#canvas.getObjectByUUID(context.uuid) as IText;
    BrowserFontManager.getInstance().setElementFontId(object, font);
    changePtSize(context.uuid, this.#canvas, points, 96 / dpi);
    const look = {
      fill: this.#color(color),
      textAlign: align,
      charSpacing: letterSpacing,
    };
    const boxWidth = this.#dots(width) / object.scaleX;
    object.set({
      ...look,
      left: Math.round(this.#left(x)),
      top: Math.round(this.#top(y) - (BASELINE * points * dpi) / POINTS_PER_INCH),
      width: boxWidth,
      staticWidth: boxWidth,
      scaleMax: object.scaleX,
      autoFit: fitsWidth,
    });
    const { removeEmptyLines = false } = style;
    this.#keep(record, { ...look, fillKey: color, calcPtSize: points, autoFit: fitsWidth, removeEmptyLines });
  }

  /** Placed by its top left corner. */
  async barcode(key: string, text: string, x: number, y: number, style: BarcodeStyle): Promise<void> {
    const { module: scale, height, includetext = true } = style;
    const handler = BarcodeHandler.getInstance();
    const { barcodeRecord, image } = await handler.newBarcode(this.#context(), key);
    const anchor = { originX: 'left', originY: 'top' } as const;
    image.set({ ...anchor, left: Math.round(this.#left(x)), top: Math.round(this.#top(y)) });
    // The renderer counts bars in millimetres at 72 dots an inch, before it enlarges them by the module.
    const bars = height && { height: (this.#dots(height) / scale / POINTS_PER_INCH) * MM_PER_INCH };
    const settings = { ...anchor, text, scale, includetext, ...bars };
    this.#keep(barcodeRecord, settings);
    // With a variable in it, the barcode is drawn when that has its value.
    if (variableNamesFromString(text).length === 0)
      await handler.handleBarcodeConfig(image, { ...barcodeRecord.config, ...settings }, false);
  }

  /** A fixed picture, as large as fits into the square. */
  async picture(url: string, x: number, y: number, size: number): Promise<void> {
    const side = this.#dots(size);
    const limits = { maxWidth: side, maxHeight: side };
    const made = await newImage(this.#context(), url, limits, this.#isFullColour);
    made!.image.set({ left: this.#left(x + size / 2), top: this.#top(y + size / 2) });
    this.#keep(made!.record, {});
  }

  /** A picture that the text names, scaled to the square; nothing shows as long as there is none. */
  async photo(text: string, x: number, y: number, size: number): Promise<void> {
    const side = this.#dots(size);
    const made = await newDynamicImage(this.#context(), side, this.#isFullColour);
    made!.image.set({ left: this.#left(x + size / 2), top: this.#top(y + size / 2) });
    this.#keep(made!.record, {
      text,
      hideOnError: true,
      rescaleImageToFit: 'heightwidth',
      rescaleImageToFitWidth: side,
      rescaleImageToFitHeight: side,
    });
  }

  /** A filled rectangle. */
  band(x: number, y: number, width: number, height: number, color = INK_COLOR): void {
    const look = { fill: this.#color(color), stroke: null, strokeWidth: 0 };
    const size = { width: this.#dots(width), height: this.#dots(height) };
    const keys = { fillKey: color, strokeKey: HIDDEN_COLOR, roundness: 0 };
    this.#shape(ELEMENT_SHAPE_SQUARE, new Rect({ ...look, ...size }), x, y, { ...look, ...keys });
  }

  /** A horizontal line. */
  rule(x: number, y: number, length: number, strokeWidth: number, color = INK_COLOR): void {
    const look = { fill: null, stroke: this.#color(color), strokeWidth };
    const line = new Line([0, 0, this.#dots(length), 0], { ...look, originY: 'center' });
    const keys = { fillKey: HIDDEN_COLOR, strokeKey: color };
    this.#shape(ELEMENT_SHAPE_LINE, line, x, y, { ...look, ...keys });
  }

  /** The text of the design file and a picture of the label with the values of the first row. */
  async finish(name: string): Promise<Example> {
    this.#storeCanvas(CanvasRecord({ objects: this.#records, stateUuid: this.#newId() }));
    this.#storeCanvas(this.#withVariableSettings());
    // A lookup's settings name its table, which is a variable with settings too.
    this.#storeCanvas(this.#withVariableSettings());
    if (this.#state.dataImport.data.length > 0) this.#storeCanvas(resolveVariableStateForRow(this.#state, 0));
    const { ui } = this.#state;
    this.#store.dispatch(UI_UPDATE({ record: { ...ui, renderCount: RENDER_COUNT_READY } }));

    await BrowserFontManager.getInstance().loadFonts(this.#state.canvasRecord.present);
    await prepareVariables(this.#state);
    await renderStateToCanvas(this.#state, this.#canvas);
    const fabricRep = this.#canvas.toObject(PropertiesForCloning);
    this.#storeCanvas({ ...this.#state.canvasRecord.present, fabricRep });
    const saved = savedRecordForState(this.#state, {
      version: '1.0.0',
      path: name,
      scrollBounds: ScrollBoundsRecord(),
      placeholder: badImageSvg,
    });
    this.#canvas.backgroundColor = this.#state.canvasRecord.present.fill;
    this.#canvas.renderAll();
    return { name, text: appSavedRecordToJSON(saved), picture: this.#canvas.toDataURL() };
  }

  #withVariableSettings(): CanvasRecord {
    const { present } = this.#state.canvasRecord;
    const variables = present.variables.map((variable) => {
      const config = { ...variable.config, ...this.#variableSettings.get(variable.name) };
      return { ...variable, config };
    });
    return { ...present, variables };
  }

  #storeCanvas(record: CanvasRecord): void {
    const { labelConfig, dataImport } = this.#state;
    const { [PRINTER_COPIES]: printerCopies, [PRINTER_SETS]: printerSets } = labelConfig.printerConfig;
    this.#store.dispatch(
      CANVAS_MINOR_UPDATE({ record, header: dataImport.header, printerCopies, printerSets }),
    );
  }

  #shape(type: string, object: FabricObject, x: number, y: number, config: Values): void {
    const { uuid } = this.#context();
    object.set({ uuid, left: this.#left(x), top: this.#top(y), strokeUniform: true, lockScalingFlip: true });
    this.#canvas.add(object);
    const anchor = { originX: object.originX, originY: object.originY };
    this.#keep(CanvasObjectRecord({ id: uuid, type }), { ...anchor, ...config });
  }

  #keep(record: CanvasObjectRecord, config: Values): void {
    this.#records.push({ ...record, config: { ...record.config, ...config } });
  }

  get #state() {
    return this.#store.getState();
  }

  get #isFullColour(): boolean {
    return this.#state.labelConfig.printerConfig[COLOR_MODE] === COLOR_MODE_FULL;
  }

  /** The same ids in every run, so that an example only changes with its source. */
  #newId(): string {
    return `${String(this.#number).padStart(8, '0')}-0000-4000-8000-${String(++this.#ids).padStart(12, '0')}`;
  }

  #context = () => ({ uuid: this.#newId(), canvas: this.#canvas, state: this.#state });
  #color = (key: string): string | null => convertKeyToColorWithState(key, this.#state);
  #dots = (length: number): number => length * this.#dotsPerUnit;
  #left = (x: number): number => this.#dots(x) - this.#canvas.width / 2;
  #top = (y: number): number => this.#dots(y) - this.#canvas.height / 2;
}

const withChange = (config: LabelConfigRecord, { name, value }: LabelChange): LabelConfigRecord =>
  name === 'printerConfig'
    ? { ...config, printerConfig: { ...config.printerConfig, [value.name]: value.value } }
    : { ...config, [name]: value };
