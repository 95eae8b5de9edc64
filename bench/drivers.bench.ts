/*
 * Times how long each printer language needs to turn a finished picture into the bytes for the
 * printer, without a printer or a window. The jobs are made before the first measurement, so
 * drawing and packing the picture don't count. A table gives each language a function that builds
 * one label, and the loop at the end passes these to figure() one after another.
 */
import { ArgoxProcessJobToBuffer } from '../src/drivers/families/argox/job';
import { BixolonCommon } from '../src/drivers/families/bixolon/job';
import { BrotherCommon } from '../src/drivers/families/brother/job';
import { type BrotherStatus, MEDIA_CONTINUOUS } from '../src/drivers/families/brother/status';
import { processBuffer } from '../src/drivers/families/cab/job';
import { DymoProcessBuffer } from '../src/drivers/families/dymo/job';
import { kindsOf } from '../src/drivers/families/dymo/kinds';
import { FourBCommon } from '../src/drivers/families/fourB/job';
import { GoDEXProcessJobToBuffer } from '../src/drivers/families/godex/job';
import { IDPRTCommon } from '../src/drivers/families/idprt/idprt';
import { PhomemoCommon } from '../src/drivers/families/phomemo/phomemo';
import { RolloCommon } from '../src/drivers/families/rollo/rollo';
import { SATOCommon } from '../src/drivers/families/sato/job';
import { SeikoProcessJobToBuffer } from '../src/drivers/families/seiko/job';
import { TSCCommon } from '../src/drivers/families/tsc/job';
import { EplCommon } from '../src/drivers/families/zebra/epl';
import { ZplCommon } from '../src/drivers/families/zebra/zpl';
import { packOneColour } from '../src/lib/oneColour';
import { PrinterRecord, PrintJobRecord } from '../src/model/records';
import { figure } from './figures';
import { labelPicture } from './labelPicture';

// A label of 4 x 6 inches at 300 dpi, or a narrower one, from its picture to the bytes that the printer gets.

const size = { imageWidth: 1200, imageHeight: 1800 };
const dotsOf = (width: number) => packOneColour(labelPicture(width, 1800, 1), width, 1800)!;
const job = { ...PrintJobRecord({ ...size, printer: PrinterRecord({ dpi: 300 }) }), dots: dotsOf(1200) };
/** For heads that are narrower: they refuse what they can't print. */
const narrow = (imageWidth: number) => ({ ...job, imageWidth, dots: dotsOf(imageWidth) });
/**
 * Both are 1800 dots high like the wide label, with a picture drawn and packed anew for their own
 * width.
 */
const [inches4, inches2] = [narrow(800), narrow(600)];
/**
 * Shares its dots with the job above, so the two ZPL figures differ by the printer alone.
 */
const hexJob = { ...job, printer: PrinterRecord({ name: 'Zebra LP 2844' }) };

/**
 * Stands for the answer of a connected printer. Its 162 bytes a line hold 1296 dots, enough for
 * the 1200 of the job.
 */
const brother: BrotherStatus = {
  model: 'QL-1100',
  dpi: 300,
  bytesPerLine: 162,
  mediaTypeByte: MEDIA_CONTINUOUS,
  mediaWidth: 103,
  mediaLength: 0,
  mediaTwoColor: true,
  error: null,
};

const languages: Readonly<Record<string, () => unknown>> = {
  ZPL: () => ZplCommon(job),
  'ZPL as text': () => ZplCommon(hexJob),
  EPL2: () => EplCommon(job),
  SATO: () => SATOCommon(job),
  cab: () => processBuffer(job),
  Argox: () => ArgoxProcessJobToBuffer(job),
  GoDEX: () => GoDEXProcessJobToBuffer({ name: 'G530', mfg: 'GoDEX', dpi: 300 }, job),
  '4B': () => FourBCommon(job),
  TSC: () => TSCCommon(job, 300),
  IDPRT: () => IDPRTCommon(inches4),
  Phomemo: () => PhomemoCommon(inches4),
  Rollo: () => RolloCommon(inches4),
  'Brother in black and red': () => BrotherCommon(job, brother),
  'DYMO, classic': () => DymoProcessBuffer(inches2, kindsOf(0x1f)[0]!, ''),
  'DYMO, numbered labels': () => DymoProcessBuffer(inches2, kindsOf(0x27)[0]!, ''),
  Seiko: () => SeikoProcessJobToBuffer(inches2, 300),
  Bixolon: () => BixolonCommon(job),
};

const LABELS = 20;

for (const [language, build] of Object.entries(languages)) {
  const msPerLabel = async () => {
    // The functions aren't awaited, so each must do all its work before it returns. With 60 ms for
    // 20 labels the figure is 3 ms; figure() repeats this five times, which makes 100 labels a
    // language.
    const start = performance.now();
    for (let label = 0; label < LABELS; label++) build();
    return (performance.now() - start) / LABELS;
  };
  await figure(`Label picture to ${language}`, 'ms', msPerLabel);
}
