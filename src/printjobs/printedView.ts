/*
 * Renders the window's design through a print canvas made for the selected printer and hands back
 * what the window needs to show the result. The label's treatment decides whether dots are worked
 * out at all; the loss in lists is reported either way. For dots, the finished pixels serve twice:
 * measured for their blank margins, and painted onto a canvas of their own for display.
 */
import { labelForPrinter } from '../model/labelForPrinter';
import type { Strips } from '../model/misfit';
import type { AppStateRecord, LabelConfigRecord } from '../model/records';
import type { PrintedDots, PrintedView } from '../render/DesignCanvas';
import { shownContent } from '../variables/valueMap';
import { finishPicture } from './finishPicture';
import { PrintCanvas } from './PrintCanvas';
import { shownDesign } from './shownDesign';
import { printsAsSvg, type Treatment, treatmentFor } from './treatment';

/** How the label will print that the window shows; null without a printer. */
export const printedView = async (design: AppStateRecord): Promise<PrintedView | null> => {
  const { selectedPrinter, labelConfig } = design;
  if (!selectedPrinter) return null;
  const label = labelForPrinter(labelConfig, selectedPrinter);
  const { dither } = treatmentFor(label, selectedPrinter.id);
  const canvas = await PrintCanvas.ofDesign(shownDesign(design), { label });
  // True only with a dither, which the non-null assertion further down relies on.
  canvas.drawsDots = dither !== null && !printsAsSvg(label);
  try {
    const { values } = await shownContent(design);
    const drawn = await canvas.draw({ state: canvas.state, values });
    return {
      dots: canvas.drawsDots ? await printedDots(canvas, drawn, dither!, design) : null,
      loss: canvas.lossInLists(),
    };
  } finally {
    // Runs after a failure too. The dots are awaited inside the try, so the canvas isn't disposed
    // of while its picture is still being taken.
    void canvas.dispose();
  }
};

const printedDots = async (
  canvas: PrintCanvas,
  drawn: LabelConfigRecord,
  dither: NonNullable<Treatment['dither']>,
  { labelConfig, canvasRecord }: AppStateRecord,
): Promise<PrintedDots> => {
  const centre = canvas.centreOn(drawn);
  // As the window has it: upright, whatever way it leaves the printer.
  const treatment = { dither, rotate180: false, quarterTurn: false, leadIn: 0 };
  const { image, width, height } = await finishPicture({
    picture: await canvas.picture(),
    treatment,
    isStored: false,
  });
  // A view on the same memory, not a copy. The buffer must hold exactly width × height × 4 bytes,
  // or ImageData throws.
  const pixels = new ImageData(new Uint8ClampedArray(image!.buffer as ArrayBuffer), width, height);
  // A design of 300 dpi drawn at 600 gives a scale of 0.5.
  return {
    picture: inInk(pixels, dither.color ? null : canvasRecord.present.ink),
    left: Math.round(-centre.x),
    top: Math.round(-centre.y),
    scale: labelConfig.dpi / drawn.dpi,
    blank: blankStrips(pixels, drawn.dpi),
  };
};

/** How far the ink stays off each side of the picture, in inches. */
export const blankStrips = ({ data, width, height }: ImageData, dpi: number): Strips => {
  const pixels = new Uint32Array(data.buffer);
  // Without any ink these stay, so each strip spans the whole picture.
  let [top, right, bottom, left] = [height, width, height, width];
  for (let at = 0; at < pixels.length; at++) {
    // The top byte is alpha, as platforms are little-endian: only fully transparent pixels are
    // blank.
    const isBlank = pixels[at]! >>> 24 === 0;
    if (isBlank) continue;
    const [x, y] = [at % width, Math.floor(at / width)];
    top = Math.min(top, y);
    left = Math.min(left, x);
    // Rows come from top to bottom, so the last inked pixel decides. In a picture 4 wide and 3
    // high with ink only at index 6, x is 2 and y is 1: top 1, left 2, bottom 1, right 1.
    bottom = height - 1 - y;
    right = Math.min(right, width - 1 - x);
  }
  return { top: top / dpi, right: right / dpi, bottom: bottom / dpi, left: left / dpi };
};

/** The dots in the colour that ink has on this label, or in their own. */
const inInk = (pixels: ImageData, ink: string | null): OffscreenCanvas => {
  const picture = new OffscreenCanvas(pixels.width, pixels.height);
  const context = picture.getContext('2d')!;
  context.putImageData(pixels, 0, 0);
  if (ink) {
    // The fill replaces the colour only where there are dots already, and keeps their alpha.
    context.globalCompositeOperation = 'source-in';
    context.fillStyle = ink;
    context.fillRect(0, 0, pixels.width, pixels.height);
  }
  return picture;
};
