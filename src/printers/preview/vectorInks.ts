/*
 * Rewrites the RGB and grey operators in the pages' own content streams as CMYK ones. For each
 * page, vectorsInInks unpacks and joins the streams, withInks replaces the operators, and the
 * result becomes the page's single content stream.
 */
import { inksOf } from '../pictures/inks';

/**
 * The spaces around a match are not consumed, so colours that follow each other directly are both
 * found.
 */
const COLOUR = /(?<=^|\s)([\d.]+) ([\d.]+) ([\d.]+) (rg|RG)(?=\s)/g;
const GREY = /(?<=^|\s)([\d.]+) (g|G)(?=\s)/g;

/** A PDF of vectors with the inks of its colours, as print shops want it. Pictures in it keep their colours. */
export const vectorsInInks = async (pdf: Uint8Array): Promise<Uint8Array> => {
  const { PDFArray, PDFDocument, PDFName, PDFRawStream, decodePDFRawStream } = await import(
    '@cantoo/pdf-lib'
  );
  const document = await PDFDocument.load(pdf, { updateMetadata: false });
  for (const { node } of document.getPages()) {
    const contents = node.Contents();
    const streams = contents instanceof PDFArray ? contents.asArray() : [contents];
    const drawing = streams.map((stream) => {
      const content = document.context.lookup(stream);
      if (!(content instanceof PDFRawStream)) throw new Error('The vectors could not be read.');
      return Buffer.from(decodePDFRawStream(content).decode()).toString('latin1');
    });
    // The line break keeps the last word of one stream apart from the first of the next. Latin1
    // maps each byte to one character and back.
    const inInks = Buffer.from(withInks(drawing.join('\n')), 'latin1');
    node.set(PDFName.of('Contents'), document.context.register(document.context.flateStream(inInks)));
  }
  return document.save();
};

const withInks = (drawing: string): string =>
  drawing
    .replace(GREY, (_, grey, operator) => inksText([grey, grey, grey], operator === 'G'))
    .replace(COLOUR, (_, red, green, blue, operator) => inksText([red, green, blue], operator === 'RG'));

const inksText = (colour: readonly string[], isLine: boolean): string => {
  // Levels from 0 to 1 become bytes: 0.5 gives 128.
  const bytes = Uint8Array.from(colour, (level) => Math.round(Number(level) * 255));
  const shares = Array.from(inksOf(bytes, 1, null), (ink) => Number((ink / 255).toFixed(4)));
  return `${shares.join(' ')} ${isLine ? 'K' : 'k'}`;
};
