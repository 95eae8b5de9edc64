import { MM_IN_INCHES } from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { isThermalDirect } from '../../jobSettings';

export interface ZebraStatus {
  readonly model: string;
  readonly dpi: number;
  readonly cutter: boolean;
  /** The labels that still wait in the printer. */
  readonly bufferSize: number;
  /** 0 where the printer doesn't tell. */
  readonly printerWidthDots: number;
  readonly error?: string | null;
}

const RIBBON_OUT = 'Ribbon out';

/** What is wrong for all jobs. The next one may need no ribbon, and tells the printer so. */
export const errorForAll = ({ error = null }: ZebraStatus): string | null =>
  error === RIBBON_OUT ? null : error;

export const errorFor = ({ config }: PrintJobRecord, status: ZebraStatus): string | null =>
  isThermalDirect(config) ? errorForAll(status) : (status.error ?? null);

/** The reply's lines that say something, each split into its fields. */
export const replyLines = (reply: Buffer): readonly (readonly string[])[] =>
  reply
    .toString()
    .split('\n')
    .map((line) =>
      line
        .split(',')
        .map((field) => field.replace(/[\x02\x03]/g, '').trim())
        .filter((field) => field !== ''),
    )
    .filter((fields) => fields.length > 0);

/** Null when the printer did not identify itself. */
export const zplStatus = (lines: readonly (readonly string[])[]): ZebraStatus | null => {
  const identity = lines.find((fields) => fields[3]?.endsWith('KB'));
  if (!identity) return null;
  const [model = '', , dotsPerMm = ''] = identity;
  const dpi = Math.round(Number.parseInt(dotsPerMm, 10) * MM_IN_INCHES);
  const host = lines.find((fields) => fields.length === 12);
  const head = lines.find((fields) => fields.length === 11);
  const errors = [
    head?.[2] === '1' && 'Head open',
    host?.[1] === '1' && 'Media out',
    // Direct thermal printers have none.
    head?.[3] === '1' && head[4] === '1' && RIBBON_OUT,
    host?.[2] === '1' && 'Paused',
  ].filter((text) => typeof text === 'string');
  return {
    model: model.replace(/-[23]00dpi/g, ''),
    dpi: dpi === 305 ? 300 : dpi,
    cutter: identity.length === 5 && identity[4]!.includes('CUTTER DETECTED'),
    bufferSize: Number.parseInt(host?.[4] ?? '', 10) || 0,
    printerWidthDots: 0,
    // It pauses for what else is wrong.
    error: errors[0] ?? null,
  };
};
