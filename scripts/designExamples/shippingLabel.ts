/*
 * Builds a 4 by 6 inch parcel label from a table of shipments, laid out from top to bottom:
 * sender, recipient, routing, service band, tracking and order details. The columns are plain
 * texts without variable settings, and several of them appear both as print and inside barcodes.
 * Drawing order matters at the service band, whose texts lie on top of it.
 */
import { LABEL_COLOR } from '../../src/render/colors';
import { Designer, type TextStyle } from './designer';
import { bold, regular, semibold } from './fonts';

const header = [
  'NAME',
  'COMPANY',
  'STREET',
  'CITY',
  'ROUTE',
  'TRACKING',
  'WEIGHT',
  'ORDER',
  'PO',
  'NOTE',
  'BIN',
];

const shipments = [
  [
    'Maya Okafor',
    'Cedar Ridge Veterinary Clinic',
    '418 Larkspur Ave, Suite 200',
    'BOULDER CO 80302',
    'CO 803 9-14',
    '1AF4821093755600142',
    '14.6 LB',
    '100482',
    '77318',
    'Deliver to receiving, rear entrance',
    'A-14',
  ],
  [
    'Jonas Brandt',
    'Harbor Light Books',
    '64 Ferry Landing',
    'DULUTH MN 55802',
    'MN 558 2-06',
    '1AF4821093755780145',
    '6.2 LB',
    '100483',
    '77325',
    'Leave with front desk',
    'A-15',
  ],
  [
    'Lucille Dubois',
    'Juniper & Stone Pottery',
    '340 Old Depot Sq',
    'ASHEVILLE NC 28801',
    'NC 288 4-11',
    '1AF4821093755860151',
    '31.0 LB',
    '100485',
    '77330',
    'Fragile: this side up',
    'C-02',
  ],
  [
    'Omar Rahman',
    'Second Street Bicycle Repair',
    '731 Sycamore Ct',
    'MADISON WI 53703',
    'WI 537 1-03',
    '1AF4821093755940158',
    '22.4 LB',
    '100486',
    '77331',
    'Call on arrival',
    'B-07',
  ],
];

export const shippingLabel = async () => {
  // Places and lengths below are in inches, so at 203 dots an inch the label is 812 dots wide.
  const design = new Designer({ widthMeasure: '4', heightMeasure: '6', dpi: 203, roundPercent: 0.03 });
  design.data(header, shipments);

  // Shared by the small texts; a spread with later keys overrides single settings, as the bold
  // sender name does.
  const small: TextStyle = { points: 7.5, font: regular };
  design.text('ALDER & FINCH OUTDOOR SUPPLY', 0.18, 0.24, 2.4, { ...small, font: bold });
  design.text('2140 Industrial Way, Dock 4\nPortland OR 97210', 0.18, 0.345, 2.4, small);
  design.text('{WEIGHT}\n1 OF 1\nMAR 12 2027', 2.62, 0.24, 1.2, { ...small, align: 'right' });
  // Runs from 0.18 to 3.82, which leaves the same margin on both sides. The right-aligned texts
  // end at 3.82 too.
  design.rule(0.18, 0.63, 3.64, 3);

  design.text('SHIP TO', 0.18, 0.82, 0.5, { ...small, points: 7, font: bold });
  design.text('{NAME}', 0.7, 0.85, 3.12, { points: 13, font: semibold, fitsWidth: true });
  design.text('{COMPANY}\n{STREET}', 0.7, 1.05, 3.12, { points: 13, font: regular, fitsWidth: true });
  design.text('{CITY}', 0.7, 1.49, 3.12, { points: 16.5, font: bold, fitsWidth: true });
  design.rule(0.18, 1.67, 3.64, 3);

  // Semicolons separate the fields: the first row encodes 1AF4821093755600142;BOULDER CO 80302;CO
  // 803 9-14.
  await design.barcode('BARCODE_QRCODE', '{TRACKING};{CITY};{ROUTE}', 0.18, 1.78, { module: 6 });
  design.text('{ROUTE}', 1.4, 2.13, 2.46, { points: 30, font: bold });
  await design.barcode('BARCODE_CODE128', '{BIN}-{ORDER}', 1.42, 2.3, {
    module: 2,
    height: 0.43,
    includetext: false,
  });

  // Spans the full label width, from 2.87 down to 3.37. It has to be added before the two texts in
  // the label's colour, since later objects cover earlier ones.
  design.band(0, 2.87, 4, 0.5);
  design.text('GROUND PLUS', 0.18, 3.22, 2.9, { points: 23, font: bold, color: LABEL_COLOR });
  design.text('G', 3.32, 3.23, 0.5, { points: 25, font: bold, color: LABEL_COLOR, align: 'right' });

  design.text('TRACKING  {TRACKING}', 0.18, 3.57, 3.64, { points: 9, font: semibold });
  // Prints no text of its own because the line above already shows the tracking number.
  await design.barcode('BARCODE_CODE128', '{TRACKING}', 0.28, 3.72, {
    module: 3,
    height: 1.16,
    includetext: false,
  });
  design.rule(0.18, 5.05, 3.64, 3);

  design.text('Order {ORDER}\nPO {PO}\n{NOTE}', 0.18, 5.25, 2.6, { points: 9, font: regular });
  design.text('{BIN}', 2.7, 5.6, 1.12, { points: 23, font: bold, align: 'right' });
  return design.finish('Shipping label.tqc');
};
