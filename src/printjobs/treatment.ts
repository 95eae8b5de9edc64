import { DitherWithKind } from '../lib/dither';
import type { Values } from '../lib/values';
import {
  COLOR_MODE,
  COLOR_MODE_FULL,
  COLOR_SPACE,
  COLOR_SPACE_CMYK,
  DITHER_CONFIG_THRESHOLD_VALUE,
  DITHER_KIND_PRINT_DEFAULT,
  DITHER_KIND_THRESHOLD,
  type DitherKind,
  DitherKindMap,
  MOCK_IMAGE_QUALITY,
  MOCK_MODE,
  MOCK_MODE_DEFAULT,
  MOCK_MODE_SAVE,
} from '../model/constants';
import { isFullColor, isOnPages, isPreviewPrinter, pictureQuality } from '../model/labelForPrinter';
import { printerTurnsLabels } from '../model/printerGroups';
import type { CanvasRecord, LabelConfigRecord, PictureArea } from '../model/records';
import { rotatedImageDataCW } from '../render/images/imageData';
import { labelSizeInches } from '../render/labelDimensions';
import { rotateImageBuffer180 } from '../render/rotateImageBuffer180';

/** What is done to a label's drawn picture before a printer gets it. Plain values: it travels to a worker. */
export interface Treatment {
  readonly rotate180: boolean;
  readonly dither: { readonly kind: string; readonly color: boolean; readonly threshold: number } | null;
  readonly quarterTurn: boolean;
  /** Blank rows before the label, as a fraction of its height. */
  readonly leadIn: number;
}

/** The label's own colour, where that is printed. */
export const labelBackground = (label: LabelConfigRecord, { fill }: CanvasRecord): string | null =>
  isFullColor(label) && label.printLabelBackground ? fill : null;

/** Picture files are never drawn from vectors. */
export const printsAsSvg = (label: LabelConfigRecord): boolean =>
  isFullColor(label) && label.fullSVG && label.printerConfig[MOCK_MODE] !== MOCK_MODE_SAVE;

/** For whoever gets the picture of one label itself: its dots are exact. */
export const asPicture = (label: LabelConfigRecord): LabelConfigRecord => {
  const { printerConfig, userContinuous } = label;
  return {
    ...label,
    fullSVG: false,
    userContinuous: userContinuous && !isOnPages(printerConfig[MOCK_MODE]),
    printerConfig: { ...printerConfig, [MOCK_MODE]: MOCK_MODE_DEFAULT, [MOCK_IMAGE_QUALITY]: 100 },
  };
};

/** The printer behind the preview printer may turn the label itself. */
export const isTurned = ({ rotate, printerConfig }: LabelConfigRecord, printerId: string): boolean =>
  rotate && !(isPreviewPrinter(printerId) && printerTurnsLabels(printerConfig));

export const treatmentFor = (label: LabelConfigRecord, printerId: string): Treatment => {
  const color = isFullColor(label);
  const threshold = label.ditherConfig[DITHER_CONFIG_THRESHOLD_VALUE] ?? 0.5;
  return {
    rotate180: Boolean(label.rotate180),
    dither: color && !label.restrictColors ? null : { kind: label.ditherKind, color, threshold },
    quarterTurn: isTurned(label, printerId),
    leadIn: label.userContinuous ? label.marginTopMultiplier : 0,
  };
};

/** Whether a label in colours prints other than it was drawn. */
export const changesPicture = ({ rotate180, dither, quarterTurn, leadIn }: Treatment): boolean =>
  rotate180 || dither !== null || quarterTurn || leadIn > 0;

/** The threshold, where nothing but that is to be done to the picture. */
export const onlyThreshold = ({ dither, ...others }: Treatment): number | null =>
  dither &&
  !dither.color &&
  ditherKindOf(dither).id === DITHER_KIND_THRESHOLD &&
  !changesPicture({ ...others, dither: null })
    ? dither.threshold
    : null;

const ditherKindOf = ({ kind }: { readonly kind: string }): DitherKind =>
  (DitherKindMap.get(kind) ?? DitherKindMap.get(DITHER_KIND_PRINT_DEFAULT))!;

/**
 * The quality of the JPEG that a PDF document will hold of a label; null where a printer needs its pixels. From 90 on the
 * main process encodes it, which then keeps colours as sharp as shades: the browser doesn't.
 */
export const jpegQualityFor = (printerId: string, config: Values): number | null => {
  const quality = pictureQuality(config);
  const isForPdf =
    isPreviewPrinter(printerId) &&
    config[COLOR_MODE] === COLOR_MODE_FULL &&
    config[COLOR_SPACE] !== COLOR_SPACE_CMYK &&
    config[MOCK_MODE] !== MOCK_MODE_SAVE;
  return isForPdf && quality < 90 ? quality : null;
};

/** The picture as the printer gets it. The given one may be changed. */
export const treatPicture = (picture: ImageData, treatment: Treatment): ImageData => {
  const { width, height, data } = picture;
  if (treatment.rotate180) data.set(rotateImageBuffer180(new Uint8Array(data.buffer), width, height));
  if (treatment.dither) {
    const { kind: _, ...options } = treatment.dither;
    DitherWithKind(picture, ditherKindOf(treatment.dither), options);
  }
  const turned = treatment.quarterTurn ? rotatedImageDataCW(picture) : picture;
  return withLeadIn(turned, leadRows(turned.height, treatment.leadIn));
};

/** Where a part of the drawn picture lies on the treated one. */
export const treatedArea = (
  { x, y, width, height }: PictureArea,
  picture: { readonly width: number; readonly height: number },
  { rotate180, quarterTurn, leadIn }: Treatment,
): PictureArea => {
  const left = rotate180 ? picture.width - x - width : x;
  const top = rotate180 ? picture.height - y - height : y;
  const lead = leadRows(quarterTurn ? picture.width : picture.height, leadIn);
  return quarterTurn
    ? { x: picture.height - top - height, y: left + lead, width: height, height: width }
    : { x: left, y: top + lead, width, height };
};

const leadRows = (height: number, leadIn: number): number => Math.floor(height * leadIn + 0.5);

/** The size in inches of a label whose picture is treated so. */
export const treatedSize = (label: LabelConfigRecord, { quarterTurn, leadIn }: Treatment) => {
  const { width, height } = labelSizeInches(label, quarterTurn);
  return { width, height: height * (1 + leadIn) };
};

const withLeadIn = (picture: ImageData, rows: number): ImageData => {
  if (rows <= 0) return picture;
  const { width, height, data } = picture;
  const longer = new ImageData(width, height + rows);
  longer.data.fill(255, 0, rows * width * 4);
  longer.data.set(data, rows * width * 4);
  return longer;
};
