import { cache, type FabricObject, IText } from 'fabric';
import { fileUrl } from '../../desktop/window/files';
import { promiseWithTimeout } from '../../lib/promises';
import { DEFAULT_FONT_ID, ELEMENT_TEXT } from '../../model/constants';
import { fontFace } from '../../model/fontFace';
import { type CanvasRecord, type FontEntry, FontMapRecord } from '../../model/records';
import { measureAgain } from '../text/fit';
import { dynamicPath } from './fontFiles';

/** How long a design waits for its fonts before it shows without them. */
const LONGEST_WAIT = 10_000;
const MISSING_FONT_LOGS = 3;

type Loading = 'under way' | 'loaded' | 'failed';

/** Gives text objects their fonts. Each font of the catalogue is a family of its own, named by its id. */
export class BrowserFontManager {
  private static instance?: BrowserFontManager;

  static getInstance(): BrowserFontManager {
    BrowserFontManager.instance ??= new BrowserFontManager();
    return BrowserFontManager.instance;
  }

  private catalogue: FontMapRecord | null = null;
  private readonly families = new Map<string, Loading>();
  private readonly loads = new Map<string, Promise<void>>();
  /** Texts that use a font, or may use it for bold markup, before it has loaded. */
  private readonly waiting = new Map<string, Set<IText>>();
  private missingFontLogs = 0;
  private arrived!: () => void;
  private readonly arrival = new Promise<void>((resolve) => {
    this.arrived = resolve;
  });

  private constructor() {}

  get fonts(): FontMapRecord | null {
    return this.catalogue;
  }

  set fonts(catalogue: FontMapRecord | null) {
    this.catalogue = catalogue;
    if (catalogue) this.arrived();
  }

  /** Sets the font, or the default font for one that is missing, and gives the id of the one it set. */
  setElementFontId(textObject: FabricObject, fontId: string): { readonly fontId: string } | null {
    if (!this.catalogue) {
      console.error('fonts unavailable');
      return null;
    }
    if (!(textObject instanceof IText)) {
      console.error(`setElementFontId ${textObject.uuid} is not text (${textObject.type})`);
      return null;
    }
    const entry = this.catalogue.data[fontId] ?? this.defaultFont(fontId);
    if (!entry) return null;
    this.loadFor(textObject, entry.uuid);
    const fontFamily = this.families.get(entry.uuid) === 'failed' ? entry.raw.family : entry.uuid;
    if (textObject.fontFamily !== fontFamily)
      textObject.set({ fontFamily, fontWeight: entry.raw.weight, fontStyle: entry.computedStyle });
    return { fontId: entry.uuid };
  }

  /** Resolves when every font that the design's texts use has loaded or failed. */
  async loadFonts({ objects }: Pick<CanvasRecord, 'objects'>): Promise<void> {
    const texts = objects.filter(({ type }) => type === ELEMENT_TEXT);
    const fontIds = new Set<string>(texts.map(({ config }) => config.fontId));
    await Promise.all([...fontIds].flatMap((id) => this.withBold(id)).map((id) => this.load(id)));
  }

  isIdle(): boolean {
    return this.catalogue !== null && this.loads.size === 0;
  }

  /** Resolves when no font is being loaded any more, or when that takes too long. */
  async waitForFontsPromise(): Promise<void> {
    const idle = async () => {
      await this.arrival;
      while (this.loads.size > 0) await Promise.all(this.loads.values());
    };
    try {
      await promiseWithTimeout(LONGEST_WAIT, idle);
    } catch {
      console.error('BrowserFontManager could not load fonts', [...this.loads.keys()]);
    }
  }

  private defaultFont(missingId: string): FontEntry | undefined {
    const entry = this.catalogue?.data[DEFAULT_FONT_ID];
    if (!entry)
      console.error(`setElementFontId BrowserFontManager could not load default fontId ${missingId}`);
    else if (this.missingFontLogs++ < MISSING_FONT_LOGS)
      console.warn(`setElementFontId BrowserFontManager could not load fontId ${missingId} using default`);
    return entry;
  }

  private loadFor(textObject: IText, fontId: string): void {
    for (const id of this.withBold(fontId)) {
      void this.load(id);
      if (this.loads.has(id)) this.waiting.set(id, (this.waiting.get(id) ?? new Set()).add(textObject));
    }
  }

  /** The font, or the default one for a missing font, and its bold partner, which bold markup draws with. */
  private withBold(fontId: string): readonly string[] {
    const { data, idToBoldID } = this.catalogue ?? FontMapRecord();
    const known = data[fontId] ? fontId : DEFAULT_FONT_ID;
    return [...new Set([known, idToBoldID[known] ?? known])].filter((id) => data[id]);
  }

  private load(fontId: string): Promise<void> {
    if (this.families.has(fontId)) return this.loads.get(fontId) ?? Promise.resolve();
    this.families.set(fontId, 'under way');
    const load = this.loadFace(this.catalogue!.data[fontId]!).finally(() => this.loads.delete(fontId));
    this.loads.set(fontId, load);
    return load;
  }

  private async loadFace(entry: FontEntry): Promise<void> {
    const { uuid: id, raw: font } = entry;
    try {
      // A file that the page can't read may still be installed.
      const source = `url('${fileUrl(await dynamicPath(font))}'), local('${CSS.escape(font.postscriptName)}')`;
      const face = new FontFace(id, source, fontFace(entry));
      await face.load();
      document.fonts.add(face);
      this.families.set(id, 'loaded');
    } catch (error) {
      console.warn(`BrowserFontManager: ${id} (${font.path}) failed, falling back to family name`, error);
      this.families.set(id, 'failed');
    }
    this.refresh(id);
  }

  /** Texts drawn with another font until now are measured anew. */
  private refresh(fontId: string): void {
    cache.clearFontCache(fontId);
    const texts = this.waiting.get(fontId) ?? [];
    this.waiting.delete(fontId);
    for (const text of texts) {
      if (text.fontFamily === fontId) this.setElementFontId(text, fontId);
      measureAgain(text);
      text.canvas?.requestRenderAll();
    }
  }
}
