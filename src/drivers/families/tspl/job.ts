import { invertRaster, joinBytes, type Raster } from '../../raster';

/** One label: the commands that set it up, one a line, and its picture. The printer prints the dots whose bit is 0. */
export const tsplJob = (commands: readonly string[], dots: Raster): Buffer => {
  const { bytes, rowBytes, height } = invertRaster(dots);
  const lines = [...commands, `BITMAP 0,0,${rowBytes},${height},0,`];
  return joinBytes(lines.join('\r\n'), bytes, '\r\nPRINT 1,1\r\n');
};
