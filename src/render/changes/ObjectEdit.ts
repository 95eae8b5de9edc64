import { type FabricObject, IText } from 'fabric';
import type { Values } from '../../lib/values';
import type { AppStateRecord, CanvasObjectRecord } from '../../model/records';
import { shownValues } from '../../variables/valueMap';
import { getUserCanvas } from '../canvases';
import { isDesignTab, substituteVariables } from '../substitution';
import { showText } from '../text/showText';

/** One changed property on its way into an object's record and onto the canvas. */
export class ObjectEdit {
  private readonly canvas = getUserCanvas();
  private readonly records: Map<string, CanvasObjectRecord>;

  constructor(
    readonly state: AppStateRecord,
    private readonly id: string,
    readonly property: string,
    // biome-ignore lint/suspicious/noExplicitAny: each property has values of its own kind
    readonly value: any,
  ) {
    this.records = new Map(state.canvasRecord.present.objects.map((record) => [record.id, record]));
    this.store({ [property]: value });
  }

  get object(): FabricObject {
    return this.canvas.getObjectByUUID(this.id)!;
  }

  get type(): string {
    return this.recordOf(this.id).type;
  }

  get config(): Values {
    return this.recordOf(this.id).config;
  }

  /** The selected objects of the edited one's kind, which is among them. */
  get peers(): readonly FabricObject[] {
    const { object } = this;
    const selected = this.canvas.getActiveObjects();
    const peers = selected.filter((other) => other.uuid && other.constructor === object.constructor);
    return peers.includes(object) ? peers : [object, ...peers];
  }

  /** Lays settings over those of an object; undefined takes one away. */
  readonly store = (settings: Values, id = this.id): void => {
    const record = this.recordOf(id);
    const config = Object.entries({ ...record.config, ...settings }).filter(
      ([, value]) => value !== undefined,
    );
    this.records.set(id, { ...record, config: Object.fromEntries(config) });
  };

  endEditing(): void {
    this.records.set(this.id, { ...this.recordOf(this.id), editing: false });
  }

  /** An object's text as its variables make it now. */
  printedText(): string {
    const record = this.recordOf(this.id);
    return substituteVariables(record, shownValues(this.state), false)?.text ?? record.config.text ?? '';
  }

  showText(object = this.object): void {
    const record = this.recordOf(object.uuid);
    const substitution = substituteVariables(record, shownValues(this.state), isDesignTab(this.state));
    if (object instanceof IText) showText(object, record, substitution, this.state.fonts);
  }

  /** The records of all objects, with the changes. */
  get objects(): readonly CanvasObjectRecord[] {
    return [...this.records.values()];
  }

  recordOf(id: string): CanvasObjectRecord {
    const record = this.records.get(id);
    if (!record) throw new Error(`no record of the object ${id}`);
    return record;
  }
}
