import { MM_IN_INCHES } from '../../model/constants';
import type { SheetGeometry } from '../../model/sheets';
import type { Box } from './pdfPicture';

// Marks that help to adjust a page layout to the real sheet.

/** The margins in red and a grid of inches, or centimetres for metric designs. */
export const drawPageMarks = (
  document: PDFKit.PDFDocument,
  sheet: SheetGeometry,
  pointsPerInch: number,
  metric: boolean,
): void => {
  const { width, height, marginTop, marginRight, marginBottom, marginLeft } = sheet;
  const verticalAt = (x: number) =>
    document
      .moveTo(x * pointsPerInch, 0)
      .lineTo(x * pointsPerInch, height * pointsPerInch)
      .stroke();
  const horizontalAt = (y: number) =>
    document
      .moveTo(0, y * pointsPerInch)
      .lineTo(width * pointsPerInch, y * pointsPerInch)
      .stroke();

  document.save().strokeColor('red').strokeOpacity(0.2);
  for (const x of [marginLeft, width - marginRight]) verticalAt(x);
  for (const y of [marginTop, height - marginBottom]) horizontalAt(y);
  document.strokeColor('black').dash(2, { space: 2 });
  const step = metric ? 10 / MM_IN_INCHES : 1;
  for (let x = 0; x < width; x += step) verticalAt(x);
  for (let y = 0; y < height; y += step) horizontalAt(y);
  document.restore();
};

/** `roundPercent`: the corner radius as a fraction of the shorter side. */
export const drawLabelOutline = (
  document: PDFKit.PDFDocument,
  { x, y, width, height }: Box,
  roundPercent: number,
): void => {
  const radius = Math.min(width, height) * roundPercent;
  document.save().dash(5, { space: 10 }).roundedRect(x, y, width, height, radius).stroke().restore();
};
