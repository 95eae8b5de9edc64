import { GlobalWorkerOptions, getDocument, type PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs';
import workerUrl from 'pdfjs-dist/legacy/build/pdf.worker.min.mjs?url';

// The PDF reader with the files that it needs at hand. Only pdfPictures imports this file, and only when a
// PDF is read. Its main build needs a newer browser than this program.

GlobalWorkerOptions.workerSrc = workerUrl;

/** Address of each font, character map and decoder by its file name. */
const dataFiles = new Map(
  Object.entries(
    import.meta.glob<string>(
      [
        '../../../node_modules/pdfjs-dist/standard_fonts/*.{pfb,ttf}',
        '../../../node_modules/pdfjs-dist/cmaps/*.bcmap',
        '../../../node_modules/pdfjs-dist/wasm/*.wasm',
      ],
      { query: '?url', import: 'default', eager: true },
    ),
  ).map(([path, url]) => [path.slice(path.lastIndexOf('/') + 1), url]),
);

class DataFiles {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const url = dataFiles.get(filename);
    if (!url) throw new Error(`no ${filename} for this PDF`);
    return new Uint8Array(await (await fetch(url)).arrayBuffer());
  }
}

/** Call `loadingTask.destroy()` of the document when done with it. */
export const openPdf = (bytes: Uint8Array): Promise<PDFDocumentProxy> =>
  getDocument({
    // The reader takes the memory of what it is given.
    data: bytes.slice(),
    useSystemFonts: true,
    BinaryDataFactory: DataFiles,
    useWorkerFetch: false,
    // A page may hold a picture that would fill the memory; it is left out.
    maxImageSize: 2 ** 28,
  }).promise;
