import {
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
  MOCK_TARGET_PRINTER,
  SHEET_DIRECTION,
  SHEET_PRINT_DEBUG,
} from '../../model/constants';
import type { PrintJobRecord } from '../../model/records';
import { jobLayout, labelsPerSheet, positionFor, scalePosition, skippedPlaces } from '../../model/sheets';
import type { LabelPicture, PDFHelper } from './pdfDocument';
import { drawPicture } from './pdfPicture';
import { drawLabelOutline, drawPageMarks } from './sheetMarks';

/** Draws the job's label onto the window's sheet pages: once a copy, or all over one page in batch mode. */
export const generatePdfSheet = async (
  helper: PDFHelper,
  job: PrintJobRecord,
  designName: string | null,
): Promise<void> => {
  const { config, imageWidth } = job;
  const imageHeight = heightOf(job);
  const layout = jobLayout({ ...job, imageHeight }, helper.dpi);
  if (!layout) throw new Error('bad configuration');
  const { sheet, label } = layout;
  const places = labelsPerSheet(label, sheet);
  // Makes up for how a printer takes its sheets in; a file has nothing to make up for.
  const shift = config[MOCK_TARGET_PRINTER] ? Number(config.tuneX) || 0 : 0;
  const document = await helper.getDocument(sheet, designName);
  const drawMarks = (): void => {
    if (config[SHEET_PRINT_DEBUG]) drawPageMarks(document, sheet, helper.scaledPDFDPI, config.metric);
  };
  if (helper.counter === 0) drawMarks();
  const fillsPage = config[MOCK_MODE] === MOCK_MODE_BATCH_PDF;
  if (job.isFirstLabel && !fillsPage) helper.counter = skippedPlaces(config, places);

  // All are ready before the first one is placed: a page that fails would come again, and have some of them twice.
  const labels: { readonly picture: LabelPicture; readonly copies: number }[] = [];
  for (const label of labelsOf(job)) {
    const picture = await helper.pictureOf(label);
    labels.push({ picture, copies: fillsPage ? places : label.copies });
  }
  const scale = helper.getLabelScale();
  const pictures = labels.flatMap(({ picture, copies }) => Array<LabelPicture>(copies).fill(picture));
  for (const picture of pictures) {
    if (helper.counter >= places) {
      helper.addPage();
      drawMarks();
    }
    const place = positionFor(label, sheet, helper.counter, config[SHEET_DIRECTION])!;
    const { x, y } = scalePosition(place, helper.scaledPDFDPI);
    const box = { x: x + shift * scale, y, width: imageWidth * scale, height: imageHeight * scale };
    drawPicture(document, picture, box);
    if (config[SHEET_PRINT_DEBUG]) drawLabelOutline(document, box, Number(config.roundPercent) || 0);
    helper.counter++;
  }
};

/** Of one label: their dots lie one below the other. */
const heightOf = ({ placed, imageHeight, dots }: PrintJobRecord): number =>
  placed && dots ? imageHeight / placed.length : imageHeight;

/** The labels of a job that has a whole page of them, else the job's own. */
const labelsOf = (job: PrintJobRecord): readonly PrintJobRecord[] => {
  const { placed, dots, imageWidth } = job;
  if (!placed) return [job];
  const imageHeight = heightOf(job);
  const labelBytes = Math.ceil(imageWidth / 8) * imageHeight;
  return placed.map(({ copies, svg }, number) => ({
    ...job,
    placed: undefined,
    copies,
    svg: svg ?? null,
    imageHeight,
    dots: dots?.subarray(number * labelBytes, (number + 1) * labelBytes),
  }));
};
