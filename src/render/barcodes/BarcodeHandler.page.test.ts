import { StaticCanvas } from 'fabric';
import { expect, test } from 'vitest';
import { AppStateRecord } from '../../model/records';
import '../fabricSetup';
import { BarcodeHandler } from './BarcodeHandler';
import { Barcodes } from './symbologies';

const newCanvas = (): StaticCanvas =>
  new StaticCanvas(document.createElement('canvas'), { width: 900, height: 600 });

test('draws every symbology with its sample data', async () => {
  const canvas = newCanvas();
  const failed: string[] = [];
  for (const key of Barcodes.keys()) {
    try {
      await BarcodeHandler.getInstance().newBarcode({ uuid: key, canvas, state: AppStateRecord() }, key);
    } catch (error) {
      failed.push(`${key}: ${error}`);
    }
  }
  expect(failed).toEqual([]);
});
