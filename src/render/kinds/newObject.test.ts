/*
 * Checks that roomOnLabel keeps new objects off the 60 dots that the printer leaves out at the
 * top, and off as many at the left when the label is too wide for the head and may be turned.
 */
import { expect, test } from 'vitest';
import { AppStateRecord, LabelConfigRecord, PrinterRecord, UnprintableAreaRecord } from '../../model/records';
import { roomOnLabel } from './newObject';

test('what is new on an address label stands within the reach of its printer also when it is turned', () => {
  const unprintable = UnprintableAreaRecord({ top: 60 });
  const selectedPrinter = PrinterRecord({ id: 'dymo', dpi: 300, headDots: 672, unprintable });
  const cornerOf = (widthMeasure: string) => {
    const labelConfig = LabelConfigRecord({ dpi: 300, widthMeasure, heightMeasure: '1' });
    const { left, top } = roomOnLabel({ ...AppStateRecord(), labelConfig, selectedPrinter });
    return [left + Number(widthMeasure) * 150, top + 150].map(Math.round);
  };
  expect(cornerOf('3.5')).toEqual([60, 60]);
  // 2 inches are 600 dots, within the head's 672, so the left keeps the plain margin: 2 mm are
  // 23.6 dots, rounded to 24.
  expect(cornerOf('2')).toEqual([24, 60]);
});
