import {
  MOCK_MODE,
  MOCK_MODE_BATCH_PDF,
  MOCK_TARGET_PRINTER,
  SHEET_DIRECTION,
  SHEET_PRINT_DEBUG,
} from '../../model/constants';
import type { PrintJobRecord } from '../../model/records';
import { jobLayout, labelsPerSheet, positionFor, scalePosition, skippedPlaces } from '../../model/sheets';
import type { PDFHelper } from './pdfDocument';
import { drawPicture } from './pdfPicture';
import { drawLabelOutline, drawPageMarks } from './sheetMarks';

/** Draws the job's label onto the window's sheet pages: once a copy, or all over one page in batch mode. */
export const generatePdfSheet = async (
  helper: PDFHelper,
  job: PrintJobRecord,
  designName: string | null,
): Promise<void> => {
  const { config, imageWidth, imageHeight } = job;
  const layout = jobLayout(job, helper.dpi);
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

  const picture = await helper.pictureOf(job);
  if (!picture) return;
  const scale = helper.getLabelScale();
  for (let left = fillsPage ? places : job.copies; left > 0; left--) {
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
