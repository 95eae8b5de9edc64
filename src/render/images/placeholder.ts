import { FabricImage, type FabricObject, util } from 'fabric';

/** Side of the placeholder in pixels. */
const SIZE = 102;

const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${SIZE}" height="${SIZE}" viewBox="0 0 ${SIZE} ${SIZE}"><path d="M2 2h98v98h-98zL100 100M100 2L2 100" fill="none" stroke="#000" stroke-width="3" stroke-linecap="square"/></svg>`;

/** A crossed box, shown in place of a picture or barcode that can't be drawn. */
export const badImageSvg = `data:image/svg+xml,${encodeURIComponent(svg)}`;

let element: Promise<HTMLImageElement> | undefined;

/** The placeholder as a loaded picture, shared by all objects that show it. */
export const placeholderElement = (): Promise<HTMLImageElement> => {
  element ??= util.loadImage(badImageSvg);
  return element;
};

/** Address of the picture that an image object was loaded with; a barcode has none. */
export const sourceOf = (object: FabricObject | null | undefined): string =>
  (object instanceof FabricImage && (object._originalElement as HTMLImageElement | undefined)?.src) || '';

export const showsPlaceholder = (object: FabricObject): boolean => sourceOf(object) === badImageSvg;
