import { FabricImage, type FabricObject, util } from 'fabric';

/** Side of the placeholder in pixels. */
const SIZE = 102;

/** A crossed box of the given size. */
export const crossedBox = (width = SIZE, height = SIZE): string => {
  const [right, bottom] = [width - 2, height - 2];
  const path = `M2 2h${width - 4}v${height - 4}h-${width - 4}zL${right} ${bottom}M${right} 2L2 ${bottom}`;
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}"><path d="${path}" fill="none" stroke="#000" stroke-width="3" stroke-linecap="square"/></svg>`;
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
};

/** Shown in place of a picture or barcode that can't be drawn. */
export const badImageSvg = crossedBox();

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
