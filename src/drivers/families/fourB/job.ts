import { DARKNESS, SPEED, STOP_POSITION } from '../../../model/constants';
import type { PrintJobRecord } from '../../../model/records';
import { checkWidth } from '../../headWidth';
import { dotSetting, numberSetting } from '../../jobSettings';
import { jobRaster, shiftRaster } from '../../raster';
import { tsplJob } from '../tspl/job';

const hasEncoder = (printerName: string): boolean => printerName.includes('300x1');

/** What a printer prints with when neither the design nor the user's settings for the printer say it. */
export const defaultsOf = (printerName: string) =>
  hasEncoder(printerName) ? { darkness: '6', speed: '2' } : { darkness: '8', speed: '4' };

/** The bytes of one label. Its picture has a half turn and ends at the last dot of the row. */
export const FourBCommon = (job: PrintJobRecord): Buffer => {
  const { config, printer, imageWidth, imageHeight } = job;
  const rowBytes = Math.min(Math.ceil(imageWidth / 8), printer.maxWidthBytes || Number.POSITIVE_INFINITY);
  const width = rowBytes * 8;
  const tune = dotSetting(config, 'tuneX');
  if (printer.maxWidthBytes) checkWidth(job, { dpi: printer.dpi, headDots: printer.maxWidthBytes * 8, tune });
  const shift = width - imageWidth - tune;
  const { darkness, speed } = defaultsOf(printer.name);
  const commands = [
    isOfFirstBatch(printer.id) ? 'SET GAP 1' : '',
    hasEncoder(printer.name) ? 'SET ENCODER OFF' : '',
    `SIZE ${width} dot,${imageHeight} dot`,
    'REFERENCE 0,0',
    'DIRECTION 0,0',
    `SHIFT ${dotSetting(config, 'tuneY')}`,
    `OFFSET ${dotSetting(config, STOP_POSITION)} dot`,
    `DENSITY ${numberSetting(config, DARKNESS, darkness)}`,
    job.continuous ? 'GAP 0,0' : '',
    `SPEED ${numberSetting(config, SPEED, speed)}`,
    'SETC AUTODOTTED OFF',
    'SETC PAUSEKEY ON',
    'SETC WATERMARK OFF',
    'CLS',
  ];
  return tsplJob(commands, shiftRaster(jobRaster(job, { turned: true }), shift, rowBytes));
};

/** The serial, which the id of a tovik holds, tells the batch. Its gap sensor is set anew with every label. */
const isOfFirstBatch = (printerId: string): boolean => /^X1A1/i.test(printerId.split('-')[1] ?? '');
