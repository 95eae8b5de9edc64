import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { PNG } from 'pngjs';
import type { TestWindow } from './tavrel';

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

export interface Scene {
  /** The address of a picture. */
  readonly picture: string;
  /** In degrees clockwise. */
  readonly tilt?: number;
  /** The picture's height as a part of what the camera sees, in whose middle a point of the picture lies. */
  readonly height?: number;
  readonly middle?: readonly [number, number];
}

type Stage = { show(scene: Scene): Promise<void> };

/** Gives a window a camera of its own, and then what it sees. */
export const cameraIn = async (window: TestWindow): Promise<Stage['show']> => {
  await window.evaluate(() => {
    const canvas = document.createElement('canvas');
    const [width, height] = [1280, 720];
    Object.assign(canvas, { width, height });
    const context = canvas.getContext('2d')!;
    const image = new Image();
    let scene: Scene = { picture: '' };
    setInterval(() => {
      const { tilt = 0, middle: [x, y] = [0.5, 0.5] } = scene;
      const scale = ((scene.height ?? 1) * height) / (image.height || 1);
      context.resetTransform();
      context.fillStyle = '#9aa5a0';
      context.fillRect(0, 0, width, height);
      context.translate(width / 2, height / 2);
      context.rotate((tilt * Math.PI) / 180);
      context.scale(scale, scale);
      context.drawImage(image, -x * image.width, -y * image.height);
    }, 50);
    const stage: Stage = {
      async show(next) {
        image.src = next.picture;
        await image.decode();
        scene = next;
        // Until the camera has seen it.
        await new Promise((seen) => setTimeout(seen, 200));
      },
    };
    Object.assign(globalThis, { stage });
    const film = canvas.captureStream();
    const devices = [{ kind: 'videoinput', deviceId: 'stage', label: 'Stage' }];
    Object.assign(navigator.mediaDevices, {
      getUserMedia: async () => film.clone(),
      enumerateDevices: async () => devices,
    });
  });
  return (scene) =>
    window.evaluate((next) => (globalThis as unknown as { stage: Stage }).stage.show(next), scene);
};
