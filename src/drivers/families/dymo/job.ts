import { randomBytes } from 'node:crypto';
import { DARKNESS, DYMO_IGNORE_UNPRINTABLE_AREA, MM_IN_INCHES } from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { checkWidth } from '../../headWidth';
import { dotSetting } from '../../jobSettings';
import { jobRaster, joinBytes, type Raster, shiftRaster } from '../../raster';
import type { DymoKind, DymoRoll } from './kinds';

const densities: Readonly<Record<string, string>> = {
  '75%': '\x1bc',
  '87.5%': '\x1bd',
  '100%': '\x1be',
  '112.5%': '\x1bg',
};
export const DYMO_DARKNESS = Object.keys(densities);

const rollCommands: Readonly<Record<DymoRoll, string>> = { '': '', Left: '\x1bq1', Right: '\x1bq2' };

/** The head doesn't reach a strip on both sides of tapes of 24 mm. */
const TAPE_EDGE_MM = 3.1;

/** The strip at the top of a label that the printer can't reach, in dots. */
export const unprintableTop = ({ continuous, dpi }: DymoKind): number =>
  continuous ? 0 : Math.round((5 * dpi) / MM_IN_INCHES);

/** The bytes of one label. `number` counts the labels of a print, for printers that want to know. */
export const DymoProcessBuffer = (
  job: PrintJobRecord,
  kind: DymoKind,
  roll: DymoRoll,
  number = 1,
): Buffer => {
  const { config, imageWidth } = job;
  const { protocol, rowBytes } = kind;
  // Tape runs along the middle of the head.
  const left = protocol === 'tape' ? Math.floor((rowBytes * 8 - imageWidth) / 2) : 0;
  const tune = dotSetting(config, 'tuneX');
  const edgeMm = protocol === 'tape' ? TAPE_EDGE_MM : undefined;
  checkWidth(job, { dpi: kind.dpi, headDots: rowBytes * 8, left, tune, edgeMm });
  const raster = shiftRaster(jobRaster(job), tune + left, rowBytes);
  if (protocol === 'numbered') return numberedLabel(job, raster, kind, number);

  const density = densities[String(config[DARKNESS])] ?? densities['100%']!;
  if (protocol === 'tape')
    return joinBytes(
      '\x1bC\0',
      density,
      '\x1bD',
      Buffer.from([rowBytes]),
      rows(raster),
      feed(rowBytes),
      '\x1bE',
    );

  const skipped = config[DYMO_IGNORE_UNPRINTABLE_AREA] === true ? 0 : unprintableTop(kind) - 1;
  return joinBytes(
    '\x1b@\x1by',
    kind.labelSpeed ? '\x1bh' : '',
    density,
    rollCommands[roll],
    rows(raster, skipped),
    '\x1bE',
  );
};

const SYN = 0x16;

/** Each row behind the byte that announces it. */
const rows = ({ bytes, rowBytes, height }: Raster, skipped = 0): Buffer => {
  const announced = Buffer.alloc(Math.max(0, height - skipped) * (rowBytes + 1));
  for (let row = skipped, at = 0; row < height; row++) {
    announced[at] = SYN;
    announced.set(bytes.subarray(row * rowBytes, (row + 1) * rowBytes), at + 1);
    at += rowBytes + 1;
  }
  return announced;
};

/** Moves the end of the label out of the printer: 16 mm of blank tape. */
const feed = (rowBytes: number): Buffer => {
  const height = Math.floor((180 / MM_IN_INCHES) * 16);
  return rows({ bytes: new Uint8Array(rowBytes * height), rowBytes, height });
};

const numberedLabel = (
  job: PrintJobRecord,
  { bytes, rowBytes, height }: Raster,
  { cutter }: DymoKind,
  number: number,
): Buffer => {
  const header = Buffer.from('\x1bn..\x1bD\x01\x02........', 'latin1');
  header.writeUInt16LE(number & 0xffff, 2);
  header.writeUInt32LE(height, 8);
  header.writeUInt32LE(rowBytes * 8, 12);
  return joinBytes(
    ...(number === 1 ? ['\x1bs', randomBytes(4), '\x1be\x1bh\x1bT\x10'] : []),
    header,
    bytes,
    job.moreLabelsToPrint ? '' : `\x1bG${cutter ? '\x1bp0' : ''}\x1bQ`,
  );
};
