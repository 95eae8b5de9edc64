import {
  BROTHER_COLOR_BLACK,
  BROTHER_COLOR_MODE,
  CUT_MODE,
  CUT_MODE_CUT_EACH,
  MM_IN_INCHES,
} from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { dotSetting } from '../../jobSettings';
import { jobRaster, joinBytes, shiftRaster } from '../../raster';
import { type BrotherStatus, INITIALISE, INVALIDATE, MEDIA_DIE_CUT, WIDE_BYTES_PER_LINE } from './status';

const DOTS_PER_MM = 300 / MM_IN_INCHES;

/** Strips at the ends of a label that the printer can't reach, in dots. */
export const unprintable = { top: Math.round(3 * DOTS_PER_MM), bottom: Math.round(2 * DOTS_PER_MM) };

/** The bytes of one label. */
export const BrotherCommon = (job: PrintJobRecord, status: BrotherStatus): Buffer => {
  const { config } = job;
  const { mediaTypeByte, mediaWidth, mediaLength, mediaTwoColor } = status;
  const rows = printableRows(job, status);
  const cutMode = config[CUT_MODE] || CUT_MODE_CUT_EACH;
  const cuts = cutMode === CUT_MODE_CUT_EACH;
  const validFields = 0x06 | (mediaTypeByte === MEDIA_DIE_CUT ? 0x08 : 0);
  const length = mediaLength || Math.round(rows.length / DOTS_PER_MM);
  const rowCount = Buffer.alloc(4);
  rowCount.writeUInt32LE(rows.length);
  return joinBytes(
    INVALIDATE,
    INITIALISE,
    '\x1bia\x01\x1biz',
    Buffer.from([validFields, mediaTypeByte, mediaWidth, length, ...rowCount, 0, 0]),
    cuts ? '\x1biM\x40\x1biA\x01' : '\x1biM\0\x1biA\0',
    '\x1biK',
    Buffer.from([(mediaTwoColor ? 0x01 : 0) | (cuts ? 0x08 : 0)]),
    '\x1bid\0\0M\0',
    rasterLines(rows, job, status),
    '\x1a',
  );
};

/** The rows that the printer reaches, each running from the right edge of the picture to the left. */
const printableRows = (job: PrintJobRecord, { bytesPerLine }: BrotherStatus): readonly Uint8Array[] => {
  const free = bytesPerLine * 8 - job.imageWidth;
  const correction = bytesPerLine === WIDE_BYTES_PER_LINE ? (5 * free) / 1004 - 28.54 : (free / 520) * 18;
  const shift = -dotSetting(job.config, 'tuneX') - Math.round(correction);
  // The half turn mirrors the rows, and puts the last one first. No dot may get into the first byte of a line.
  const { bytes, rowBytes, height } = shiftRaster(jobRaster(job, { turned: true }), shift, bytesPerLine - 1);
  const rows = Array.from({ length: height }, (_, row) =>
    bytes.subarray(row * rowBytes, (row + 1) * rowBytes),
  );
  return rows.reverse().slice(unprintable.top - 1, Math.max(0, height - unprintable.bottom));
};

const rasterLines = (
  rows: readonly Uint8Array[],
  { config }: PrintJobRecord,
  { bytesPerLine, mediaTwoColor }: BrotherStatus,
): Buffer => {
  const isRed = (config[BROTHER_COLOR_MODE] || BROTHER_COLOR_BLACK) !== BROTHER_COLOR_BLACK;
  /** How a line of each colour begins. */
  const colours = (mediaTwoColor ? ['w\x01', 'w\x02'] : ['g\0']).map((colour) =>
    joinBytes(colour, Buffer.from([bytesPerLine])),
  );
  const inked = mediaTwoColor && isRed ? 1 : 0;
  const lineBytes = 3 + bytesPerLine;
  const lines = Buffer.alloc(rows.length * colours.length * lineBytes);
  let start = 0;
  for (const row of rows)
    for (let index = 0; index < colours.length; index++) {
      lines.set(colours[index]!, start);
      if (index === inked) lines.set(row, start + lineBytes - row.length);
      start += lineBytes;
    }
  return lines;
};
