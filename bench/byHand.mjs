import { createWriteStream } from 'node:fs';
import { finished } from 'node:stream/promises';
import bwipjs from 'bwip-js';
import PDFDocument from 'pdfkit';

// The labels of parcels.ts as somebody writes them who knows both libraries and needs no program for it: the picture
// embedded once, the barcodes with the label's 300 dots an inch. `node byHand.mjs ROWS PICTURE PDF` prints how many
// milliseconds it took without the start.

const [rows, picture, path] = process.argv.slice(2);
const begun = performance.now();
const file = createWriteStream(path);
const pdf = new PDFDocument({ autoFirstPage: false, margin: 0 });
pdf.pipe(file);
const photo = pdf.openImage(picture);
for (let row = 0; row < Number(rows); row++) {
  const text = `1AF48210${100_000_000 + row}`;
  pdf.addPage({ size: [288, 432] }).fontSize(16);
  pdf.text(`Receiver number ${row + 1}`, 24, 24).text(`BOULDER CO ${80_000 + row}`, 24, 48);
  pdf.image(await bwipjs.toBuffer({ bcid: 'qrcode', text, scale: 9 }), 24, 96, { width: 94 });
  const bars = await bwipjs.toBuffer({ bcid: 'code128', text, scale: 4, height: 15, includetext: true });
  pdf.image(bars, 24, 204, { width: 160 });
  pdf.image(photo, 144, 336, { width: 144 });
}
pdf.end();
await finished(file);
console.log(performance.now() - begun);
