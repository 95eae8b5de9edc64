/*
 * Draws a colour visitor badge of 4 by 3 inches: a blue band with the fair's name, a photo beside
 * the visitor's names, and the role with a QR code below. The texts in braces are filled from the
 * visitors' rows, whose cells follow the order of the header.
 */
import { COLOR_MODE, COLOR_MODE_FULL, DPI_300, DPI_MODE } from '../../src/model/constants';
import { LABEL_COLOR } from '../../src/render/colors';
import { Designer } from './designer';
import { bold, regular, semibold } from './fonts';

const header = ['FIRST_NAME', 'LAST_NAME', 'ROLE', 'COMPANY', 'EMAIL'];

// biome-ignore format: a table reads by its columns
const visitors = [
  ['Ingrid', 'Lindqvist', 'Speaker', 'Northfield Dairy Cooperative', 'ingrid@northfield.example'],
  ['Kwame', 'Osei', 'Exhibitor', 'Juniper & Stone Pottery', 'kwame@juniperstone.example'],
  ['Beatrice', 'Vandermeer', 'Visitor', 'Harbor Light Books', 'beatrice@harborlight.example'],
  ['Mateo', 'Castellanos', 'Exhibitor', 'Second Street Bicycle Repair', 'mateo@secondstreet.example'],
  ['Amina', 'Rahman', 'Crew', 'Makers Fair', 'amina@makersfair.example'],
];

/** Stands where the photo comes, and nowhere beside the face. */
const camera = `data:image/svg+xml;base64,${btoa(
  '<svg xmlns="http://www.w3.org/2000/svg" width="345" height="345" viewBox="0 0 300 300">' +
    '<rect width="300" height="300" rx="12" fill="#E3E7EC"/><path fill="#89939F" d="M105 122h18l10-14h34l10 14h18a9 9 0 0 1 9 9v52' +
    'a9 9 0 0 1-9 9h-90a9 9 0 0 1-9-9v-52a9 9 0 0 1 9-9z"/><circle cx="150" cy="156" r="21" fill="#E3E7EC"/>' +
    '<circle cx="150" cy="156" r="12" fill="#89939F"/></svg>',
)}`;

const BLUE = '#1D70C5';

export const badge = async () => {
  // The picture's 345 pixels are its 1.15 inches at 300 dpi.
  const printerConfig = { [DPI_MODE]: DPI_300, [COLOR_MODE]: COLOR_MODE_FULL };
  const design = new Designer({ widthMeasure: '4', heightMeasure: '3', roundPercent: 0.04, printerConfig });
  design.data(header, visitors);
  design.band(0, 0, 4, 0.56, BLUE);
  design.text('NORTHERN MAKERS FAIR', 0.25, 0.355, 2.6, {
    points: 13,
    font: bold,
    color: LABEL_COLOR,
    letterSpacing: 40,
  });
  // Ends at 2.95 + 0.8 = 3.75, which leaves the same quarter inch at the right as at the left.
  design.text('2027', 2.95, 0.355, 0.8, { points: 13, font: regular, color: LABEL_COLOR, align: 'right' });

  // Placed before the photo and in the same square, so the photo covers it once there is one.
  await design.picture(camera, 0.25, 0.8, 1.15);
  await design.photo('{CAMERA:PHOTO}', 0.25, 0.8, 1.15);
  design.text('{FIRST_NAME}', 1.62, 1.22, 2.15, { points: 30, font: bold, fitsWidth: true });
  design.text('{LAST_NAME}', 1.62, 1.51, 2.15, { points: 17, font: semibold, fitsWidth: true });
  design.text('{COMPANY}', 1.62, 1.81, 2.15, { points: 10, font: regular, fitsWidth: true });

  // 3.5 wide from 0.25, so it keeps both margins.
  design.rule(0.25, 2.2, 3.5, 3, BLUE);
  design.text('{ROLE}', 0.25, 2.7, 2.5, { points: 22, font: bold, color: BLUE });
  // The `mailto:` prefix lets a phone that scans the code start a message to the visitor.
  await design.barcode('BARCODE_QRCODE', 'mailto:{EMAIL}', 3.267, 2.36, { module: 5 });
  return design.finish('Badge.tqc');
};
