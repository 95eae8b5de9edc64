import { Designer } from './designer';
import { regular } from './fonts';

/** The smallest design with a text and a barcode. */
export const hello = async () => {
  const design = new Designer({ widthMeasure: '2.625', heightMeasure: '1' });
  design.text('Hello', 0.08, 0.28, 2.46, { points: 18, font: regular });
  await design.barcode('BARCODE_CODE128', 'TAVREL-0001', 0.83, 0.49, { module: 2 });
  return design.finish('hello.tqc');
};
