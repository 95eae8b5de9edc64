import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { encodeImage } from 'utif2';
import { expect, onTestFinished, test } from 'vitest';
import { appSavedRecordFromJSON, appSavedRecordToJSON } from '../src/model/designFile';
import { startTavrel } from './helper';

const examples = resolve(import.meta.dirname, '../examples');

const pdf = `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1/MediaBox[0 0 24 24]>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/Contents 4 0 R>>endobj
4 0 obj<</Length 28>>stream
0 0 1 rg 0 0 24 24 re f     
endstream endobj
trailer<</Root 1 0 R>>`;

const svg =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100"><rect width="100" height="100" fill="red"/></svg>';

const green = new Uint8Array(Array(10_000).fill([0, 255, 0, 255]).flat());

/** Files that lie beside the design; one is missing. */
const pictures: Readonly<Record<string, string | Uint8Array | null>> = {
  'red.svg': svg,
  'blue.pdf': pdf,
  'green.tiff': new Uint8Array(encodeImage(green, 100, 100)),
  'missing.png': null,
};

test('Pictures of every kind show from beside the design', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'tavrel-pictures-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  cpSync(join(examples, 'Badge.tqc'), join(folder, 'design.tqc'));
  const saved = appSavedRecordFromJSON(readFileSync(join(folder, 'design.tqc'), 'utf8'));
  const at = saved.canvasRecord.objects.findIndex(({ type }) => type === 'ELEMENT_IMAGE_DYNAMIC');
  const record = saved.canvasRecord.objects[at]!;
  const drawn = saved.canvasRecord.fabricRep.objects[at];
  const canvasRecord = {
    ...saved.canvasRecord,
    objects: Object.keys(pictures).map((text, i) => ({
      ...record,
      id: `picture-${i}`,
      config: { ...record.config, text, hideOnError: true, rescaleImageToFit: false, scale: 1 },
    })),
    fabricRep: {
      ...saved.canvasRecord.fabricRep,
      objects: Object.keys(pictures).map((_, i) => ({
        ...drawn,
        uuid: `picture-${i}`,
        left: -300 + i * 200,
        renderedText: null,
      })),
    },
  };
  writeFileSync(join(folder, 'design.tqc'), appSavedRecordToJSON({ ...saved, canvasRecord }));
  for (const [name, content] of Object.entries(pictures)) {
    if (content) writeFileSync(join(folder, name), content);
  }

  const app = await startTavrel({ args: [join(folder, 'design.tqc')] });
  const design = await app.design();
  /** Every colour that the design shows: of the missing picture there must be no trace. */
  const colors = () =>
    design.evaluate(() => {
      const canvas = document.querySelector<HTMLCanvasElement>('#canvas-id-user')!;
      const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
      const found = new Set<string>();
      for (let at = 0; at < data.length; at += 4)
        if (data[at + 3] === 255) found.add(data.slice(at, at + 3).join());
      return [...found].sort();
    });
  await expect.poll(colors, { timeout: 10_000 }).toEqual(['0,0,255', '0,255,0', '255,0,0']);
});
