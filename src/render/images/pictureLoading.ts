import { Canvas, type FabricImage, type FabricObject } from 'fabric';
import { readPicture, stat } from '../../desktop/window/files';
import { folderOf, isAbsolute, joinPath, pathWithin } from '../../lib/paths';
import { promiseWithTimeout, wait } from '../../lib/promises';
import type { Values } from '../../lib/values';
import { ELEMENT_IMAGE_DYNAMIC } from '../../model/constants';
import { getOpenFile } from '../../model/openFile';
import { editorOpacity } from '../hideOnPrint';
import { bytesOfBase64 } from './base64';
import { loadPicture } from './harmlessPictures';
import { canvasImageIsSVG, handleImageConfig } from './imageObjects';
import {
  fixInlineSVGDimensions,
  inlineSVGOfText,
  isInlineSVG,
  type Size,
  scaleInlineSVGDimensions,
} from './inlineSvg';
import { pdfToImage } from './pdfPictures';
import { urlOfPicture } from './pictureFiles';
import { badImageSvg, placeholderElement } from './placeholder';
import { scaleToUnrotatedHeight, scaleToUnrotatedWidth } from './scaling';
import { allowWebAddresses } from './webAddresses';

const URI_DATA_PDF_PREFIX = 'data:application/pdf;base64,';

/** What an object's running load works for: the newest request, whose picture is the one to show. */
interface Load {
  config: Values;
  readonly done: Promise<Values>;
  /** Settles when nobody who works on the screen should wait any longer. */
  readonly patience: Promise<void>;
}

const loads = new WeakMap<FabricObject, Load>();

/** Opening, changing and saving a design wait so long for a picture, which then comes later. Printing waits for it. */
const PATIENCE_MS = 700;

/** What tells the files apart whose pictures the objects of the screen show. */
const files = new WeakMap<FabricObject, string | null>();

/** Whether another program has replaced the file whose picture the object shows. One that is gone leaves its picture. */
export const isPictureOutdated = async (object: FabricObject, config: Values): Promise<boolean> => {
  const file = await fileFor({ ...config, renderedText: object.renderedText });
  return file !== null && !isPictureLoading(object) && files.get(object) !== file;
};

/** Whether the object still shows another picture than its source names. */
export const isPictureLoading = (object: FabricObject): boolean => loads.has(object);

/** Settles when the object shows what its source names, or the placeholder in its place. */
export const pictureSettled = (object: FabricObject): Promise<unknown> | undefined => loads.get(object)?.done;

/**
 * Shows the picture that the image's source names now. A request made while another picture of the same object
 * loads replaces it, and both resolve when the newest picture shows: with the settings to store.
 */
export const handleImagePlaceholderConfig = async (image: FabricImage, config: Values): Promise<Values> => {
  image.imageKind = ELEMENT_IMAGE_DYNAMIC;
  let load = loads.get(image);
  if (load) {
    load.config = config;
  } else {
    const done = loadNewest(image, () => (load as Load).config);
    load = { config, done, patience: wait(PATIENCE_MS) };
    loads.set(image, load);
  }
  const isOnScreen = image.canvas instanceof Canvas;
  const result = await (isOnScreen ? Promise.race([load.done, load.patience]) : load.done);
  if (!result) return config;
  return load.config === config ? result : config;
};

/** The canvas object keeps its old picture until the new one is complete. */
const loadNewest = async (image: FabricImage, newest: () => Values): Promise<Values> => {
  // Lets the caller note the load before it begins.
  await null;
  try {
    for (;;) {
      const config = newest();
      // Looked at before it is read: what is written meanwhile counts as newer.
      const file = image.canvas instanceof Canvas ? await fileFor(config) : null;
      const picture = await pictureFor(config);
      if (config !== newest()) continue;
      const result = show(image, config, picture);
      files.set(image, file);
      image.canvas?.requestRenderAll();
      if (picture.failure) throw picture.failure;
      return result;
    }
  } finally {
    loads.delete(image);
  }
};

/** Pictures held by the design, by name. */
type Catalog = ReadonlyMap<string, { readonly imageUrl?: string }>;

interface LoadedPicture {
  readonly element: HTMLImageElement;
  /** An SVG picture's own size, before it was drawn at the settings' scale. */
  readonly svgSize?: Size;
  /** Why the placeholder shows in place of a file that is there. */
  readonly failure?: unknown;
}

const pictureFor = async (config: Values): Promise<LoadedPicture> => {
  let url: string;
  try {
    url = fixInlineSVGDimensions(await urlOfSource(config));
  } catch (failure) {
    return { element: await placeholderElement(), failure };
  }
  try {
    // One that is fitted into a box gets its scale there: a small drawing would lose its proportions before.
    const isFitted = Boolean(config.rescaleImageToFit);
    const scale = isFitted ? 1 : Number(config.scale) || 1;
    const scaled = isInlineSVG(url)
      ? scaleInlineSVGDimensions(url, scale, isFitted || Boolean(config.countsUnits))
      : null;
    const element = await loadPicture(scaled?.svg ?? url);
    return { element, ...(scaled && { svgSize: scaled.oldDimensions }) };
  } catch (error) {
    console.error('handleImagePlaceholderConfig error:', error);
    return { element: await placeholderElement() };
  }
};

/** What the source says, or the catalogue's entry of that name. */
const entryOf = ({ renderedText, text, catalog }: Values): string => {
  const source = String(typeof renderedText === 'string' ? renderedText : (text ?? ''));
  return (catalog as Catalog | undefined)?.get(source)?.imageUrl || source;
};

/** The address of the picture that the source names; the placeholder's when there is none. */
const urlOfSource = async (config: Values): Promise<string> => {
  const { text, onlyFile, rowsFile } = config;
  const entry = entryOf(config);
  if (entry.startsWith('data:image')) return entry;
  if (entry.startsWith(URI_DATA_PDF_PREFIX)) {
    return pdfToImage(bytesOfBase64(entry.slice(URI_DATA_PDF_PREFIX.length)));
  }
  if (/^<(\?xml|svg) /.test(entry)) return inlineSVGOfText(entry);
  const path = entry.trim();
  if (path === '') {
    console.error('handleImagePlaceholderConfig no path');
    return badImageSvg;
  }
  // Then it holds no values.
  const standsInDesign = path === String(text).trim();
  if (/^https?:/i.test(path)) {
    if (!standsInDesign) await allowWebAddresses(rowsFile);
    return urlOfWebPicture(path);
  }
  if (standsInDesign || onlyFile === undefined || path === onlyFile.trim()) return urlOfPath(path);
  const beside = pathBeside(path);
  if (beside !== null) return urlOfPath(beside, designFolder()!);
  console.warn("handleImagePlaceholderConfig: other programs may only name files in the design's folder");
  return badImageSvg;
};

const urlOfWebPicture = async (url: string): Promise<string> => {
  try {
    return await urlOfPicture((await readPicture([url])) as Uint8Array, '');
  } catch (error) {
    console.error('handleImagePlaceholderConfig error:', error);
    return badImageSvg;
  }
};

const placesOf = (path: string): readonly string[] => {
  const folder = designFolder();
  const beside = folder ? [path, joinPath(folder, path)] : [path];
  return isAbsolute(path)
    ? beside
    : [...beside, ...getOpenFile().pictureFolders.map((known) => joinPath(known, path))];
};

/** A share that doesn't answer. */
const SILENCE_MS = 2000;

/** The file that the source names, with its time and size; null when it names none, or none that is there. */
const fileFor = async (config: Values): Promise<string | null> => {
  const path = entryOf(config).trim();
  if (path === '' || /^(data:|https?:|<)/i.test(path)) return null;
  for (const place of placesOf(path)) {
    const found = await promiseWithTimeout(SILENCE_MS, () => stat(place)).catch(() => null);
    if (found?.kind === 'file') return [place, found.mtimeMs, found.size].join();
  }
  return null;
};

/** The picture at the path, or else at the path from the design's folder. */
const urlOfPath = async (path: string, within?: string): Promise<string> => {
  const found = await readPicture(placesOf(path), within);
  if (found instanceof Uint8Array) return urlOfPicture(found, path);
  if (found === 'folder') console.error('handleImagePlaceholderConfig not a file');
  else console.warn('handleImagePlaceholderConfig: there is no such file');
  return badImageSvg;
};

const designFolder = (): string | null => {
  const document = getOpenFile().path;
  return document && folderOf(document.replace('file://', ''));
};

/** The full path of a file in the design's folder or below it. */
const pathBeside = (path: string): string | null => {
  const folder = designFolder();
  return folder && pathWithin(folder, path);
};

const show = (image: FabricImage, config: Values, { element, svgSize }: LoadedPicture): Values => {
  const wasSVG = canvasImageIsSVG(image);
  image.filters = [];
  image.setElement(element);
  // An SVG picture is drawn at its size; the scales of the settings are those of other pictures.
  if (svgSize) image.set({ scaleX: 1, scaleY: 1 });
  else if (wasSVG)
    image.set({ scaleX: config.scaleX || config.scale || 1, scaleY: config.scaleY || config.scale || 1 });
  const result = svgSize ? { ...config, image_width: svgSize.width, image_height: svgSize.height } : config;
  fitIntoBox(image, config);
  image.set({ opacity: editorOpacity(image, !!image.hideOnPrint, config) });
  handleImageConfig(image, result);
  return result;
};

/**
 * Scales the picture to the box that the user gave it, if any. That scale stays with the canvas object: the stored one is
 * the user's.
 */
const fitIntoBox = (image: FabricImage, config: Values): void => {
  const sides = String(config.rescaleImageToFit || '');
  const fitsWidth = sides.includes('width');
  const fitsHeight = sides.includes('height');
  if (!fitsWidth && !fitsHeight) return;
  image.set({ scaleX: 1, scaleY: 1 });
  const { width, height } = image;
  if (fitsWidth && (!fitsHeight || width > height)) {
    scaleToUnrotatedWidth(image, config.rescaleImageToFitWidth || width);
  } else {
    scaleToUnrotatedHeight(image, config.rescaleImageToFitHeight || height);
  }
};
