/*
 * Lays out the address label as one text block over the sample customers; empty lines are removed,
 * so addresses without a company close up.
 */
import { addresses, addressHeader } from './addresses';
import { Designer } from './designer';
import { regular } from './fonts';

export const addressLabel = async () => {
  const design = new Designer({ widthMeasure: '2.625', heightMeasure: '1' });
  design.data(addressHeader, addresses);
  design.text('<b>{NAME}</b>\n{COMPANY}\n{STREET}\n{CITY} {STATE} {ZIP}', 0.16, 0.31, 2.3, {
    points: 11.5,
    font: regular,
    fitsWidth: true,
    removeEmptyLines: true,
  });
  return design.finish('Address label.tqc');
};
