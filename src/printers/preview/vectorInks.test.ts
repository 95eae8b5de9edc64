/*
 * Sends a page with one filled and outlined rectangle through vectorsInInks and reads its drawing
 * commands back. Black must arrive as pure black ink for the fill, cyan as pure cyan for the line.
 */
import { decodePDFRawStream, PDFDocument, type PDFRawStream, rgb } from '@cantoo/pdf-lib';
import { expect, test } from 'vitest';
import { vectorsInInks } from './vectorInks';

test('vectors for a print shop hold the typed inks', async () => {
  const source = await PDFDocument.create();
  const page = source.addPage([20, 20]);
  page.drawRectangle({ width: 9, height: 9, color: rgb(0, 0, 0), borderColor: rgb(0, 1, 1), borderWidth: 1 });
  const [printed] = (await PDFDocument.load(await vectorsInInks(await source.save()))).getPages();
  const contents = printed!.node.context.lookup(printed!.node.Contents()) as PDFRawStream;
  const drawing = Buffer.from(decodePDFRawStream(contents).decode()).toString();
  expect(drawing).toContain('0 0 0 1 k');
  expect(drawing).toContain('1 0 0 0 K');
  // Ignores case, so neither fills nor lines may keep RGB.
  expect(drawing).not.toMatch(/rg/i);
});
