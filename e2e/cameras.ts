import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { PNG } from 'pngjs';

/** Writes a film of one picture, as the browser's fake camera plays it. */
const writeFilm = (file: string, { width, height, data }: PNG): void => {
  const [luma, blue, red] = [width * height, (width * height) / 4, (width * height) / 4].map((size) =>
    Buffer.alloc(size),
  ) as [Buffer, Buffer, Buffer];
  for (let y = 0; y < height; y++)
    for (let x = 0; x < width; x++) {
      const at = (y * width + x) * 4;
      const [r, g, b] = [data[at]!, data[at + 1]!, data[at + 2]!];
      luma[y * width + x] = 16 + 0.257 * r + 0.504 * g + 0.098 * b;
      const chroma = (y >> 1) * (width / 2) + (x >> 1);
      blue[chroma] = 128 - 0.148 * r - 0.291 * g + 0.439 * b;
      red[chroma] = 128 + 0.439 * r - 0.368 * g - 0.071 * b;
    }
  const frame = Buffer.concat([Buffer.from('FRAME\n'), luma, blue, red]);
  const head = Buffer.from(`YUV4MPEG2 W${width} H${height} F20:1 Ip A1:1 C420jpeg\n`);
  writeFileSync(file, Buffer.concat([head, frame, frame]));
};

/** Gives the command of a browser whose camera shows the picture. */
export const browserSeeing = (folder: string, picture: string): string => {
  const film = join(folder, 'camera.y4m');
  writeFilm(film, PNG.sync.read(readFileSync(picture)));
  const command = join(folder, 'browser-with-camera');
  const flags = `--use-fake-device-for-media-stream --use-file-for-fake-video-capture="${film}"`;
  writeFileSync(command, `#!/bin/sh\nexec "${process.env.TAVREL_BROWSER || 'chromium'}" ${flags} "$@"\n`, {
    mode: 0o755,
  });
  return command;
};
