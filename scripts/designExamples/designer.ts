import { type IText, StaticCanvas } from 'fabric';
import { DEFAULT_FONT_ID, RENDER_COUNT_READY } from '../../src/model/constants';
import { appSavedRecordToJSON, savedRecordForState } from '../../src/model/designFile';
import {
  type CanvasObjectRecord,
  CanvasRecord,
  LabelConfigRecord,
  ScrollBoundsRecord,
} from '../../src/model/records';
import { CANVAS_MINOR_UPDATE, getStore, LABEL_CONFIG_UPDATE, UI_UPDATE } from '../../src/model/store';
import { BarcodeHandler } from '../../src/render/barcodes/BarcodeHandler';
import { PropertiesForCloning } from '../../src/render/fabricSetup';
import { badImageSvg } from '../../src/render/images/placeholder';
import { calculateLabelDimensions } from '../../src/render/labelDimensions';
import { newText } from '../../src/render/text/newText';
import { changePtSize } from '../../src/render/text/pointSize';

export interface TextPlace {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly points: number;
}

/** Draws a design with the makers that the editor uses. Measures are in the label's unit, from its top left corner. */
export class Designer {
  readonly #store = getStore();
  readonly #canvas: StaticCanvas;
  readonly #records: CanvasObjectRecord[] = [];
  readonly #dotsPerUnit: number;

  constructor(label: Partial<LabelConfigRecord>) {
    const config = LabelConfigRecord(label);
    this.#store.dispatch(LABEL_CONFIG_UPDATE({ config }));
    const { width, height } = calculateLabelDimensions(config);
    this.#dotsPerUnit = config.metric ? config.dpi / 25.4 : config.dpi;
    this.#canvas = new StaticCanvas(undefined, { width, height, enableRetinaScaling: false });
    this.#canvas.setViewportTransform([1, 0, 0, 1, width / 2, height / 2]);
  }

  text(text: string, { x, y, width, points }: TextPlace): void {
    const context = this.#context();
    const record = newText(context, DEFAULT_FONT_ID, text, { left: this.#left(x), top: this.#top(y) });
    const { uuid } = context;
    changePtSize(uuid, this.#canvas, points, 96 / this.#store.getState().labelConfig.dpi);
    const object = this.#canvas.getObjectByUUID(uuid) as IText;
    object.set({ width: (width * this.#dotsPerUnit) / object.scaleX });
    this.#records.push({ ...record, config: { ...record.config, calcPtSize: points } });
  }

  /** Centred on the point. */
  async barcode(
    key: string,
    text: string,
    { x, y }: { readonly x: number; readonly y: number },
  ): Promise<void> {
    const { barcodeRecord, image } = await BarcodeHandler.getInstance().newBarcode(
      this.#context(),
      key,
      text,
    );
    image.set({ left: this.#left(x), top: this.#top(y) });
    this.#records.push(barcodeRecord);
  }

  /** The text of the design file and a picture of the label. */
  finish(name: string): { readonly text: string; readonly picture: string } {
    const record = CanvasRecord({
      objects: this.#records,
      fabricRep: this.#canvas.toObject(PropertiesForCloning),
    });
    this.#store.dispatch(CANVAS_MINOR_UPDATE({ record, header: [], printerCopies: null, printerSets: null }));
    this.#store.dispatch(
      UI_UPDATE({ record: { ...this.#store.getState().ui, renderCount: RENDER_COUNT_READY } }),
    );
    const saved = savedRecordForState(this.#store.getState(), {
      version: '1.0.0',
      path: name,
      scrollBounds: ScrollBoundsRecord(),
      placeholder: badImageSvg,
    });
    this.#canvas.backgroundColor = record.fill;
    this.#canvas.renderAll();
    return { text: appSavedRecordToJSON(saved), picture: this.#canvas.toDataURL() };
  }

  #context = () => ({ uuid: crypto.randomUUID(), canvas: this.#canvas, state: this.#store.getState() });
  #left = (x: number): number => x * this.#dotsPerUnit - this.#canvas.width / 2;
  #top = (y: number): number => y * this.#dotsPerUnit - this.#canvas.height / 2;
}
