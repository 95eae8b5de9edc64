import { wait } from '../../lib/promises';

// The cameras of the computer, and what one of them shows.

export interface CameraDevice {
  readonly id: string;
  readonly name: string;
}

export const listCameras = async (): Promise<readonly CameraDevice[]> => {
  const devices = await navigator.mediaDevices.enumerateDevices();
  return devices
    .filter(({ kind }) => kind === 'videoinput')
    .map(({ deviceId, label }) => ({ id: deviceId, name: label.replace(/\s*\([^)]*\)\s*/g, '') }));
};

/** Why a camera shows nothing. */
export type CameraProblem = 'missing' | 'refused' | 'busy' | 'silent';

const problems: Readonly<Record<string, CameraProblem>> = {
  NotFoundError: 'missing',
  NotAllowedError: 'refused',
};

/** A camera that an element shows until it is released. */
export class ShownCamera {
  private stream: MediaStream | null = null;
  private isOpening = false;
  private isWanted = true;
  private problem: CameraProblem | null = null;
  /** Trying again would not help. */
  isRefused = false;

  constructor(
    readonly video: HTMLVideoElement,
    private readonly id: string,
    private readonly onProblem: (problem: CameraProblem | null) => void,
  ) {
    void this.open();
  }

  /** Does nothing while the camera is open. One that was unplugged, or that another program had, is tried again. */
  async open(): Promise<void> {
    if (this.isOpening || this.stream) return;
    this.isOpening = true;
    this.isRefused = false;
    try {
      const stream = await navigator.mediaDevices.getUserMedia({
        audio: false,
        video: { deviceId: this.id, width: { ideal: 1280 }, height: { ideal: 720 } },
      });
      this.stream = stream;
      if (!this.isWanted) return this.close();
      stream.getVideoTracks()[0]?.addEventListener('ended', () => this.fail('missing', 'The camera is gone'));
      this.video.srcObject = stream;
    } catch (error) {
      const { name, message } = error as Error;
      this.isRefused = name === 'NotAllowedError';
      this.fail(problems[name] ?? 'busy', `${name} ${message}`);
    } finally {
      this.isOpening = false;
    }
  }

  /** The next picture. The one that the element shows may be old: a stalled camera leaves it there. */
  async nextPicture(): Promise<ImageBitmap> {
    // A single one may be the old one again, drawn anew.
    for (let count = 0; count < 2; count++)
      await new Promise((shown) => this.video.requestVideoFrameCallback(shown));
    // Drawn from the element, the first one would be black, and all while it is hidden.
    const picture = await new ImageCapture(this.stream!.getVideoTracks()[0]!).grabFrame();
    this.tell(null);
    return picture;
  }

  /** It had time enough. */
  givesUp(): void {
    if (this.stream) this.tell('silent');
  }

  release(): void {
    this.isWanted = false;
    this.close();
  }

  private fail(problem: CameraProblem, reason: string): void {
    this.close();
    if (this.isWanted && problem !== this.problem) console.warn(`WebcamCapture: ${reason}`);
    this.tell(problem);
  }

  private tell(problem: CameraProblem | null): void {
    if (!this.isWanted || problem === this.problem) return;
    this.problem = problem;
    this.onProblem(problem);
  }

  private close(): void {
    for (const track of this.stream?.getTracks() ?? []) track.stop();
    // The element would go on showing who was seen last. Another camera may have it by now.
    if (this.video.srcObject === this.stream) this.video.srcObject = null;
    this.stream = null;
  }
}

/** A camera that shows already has its next picture sooner. */
const FIRST_TRY_MS = 200;
const RETRY_MS = 1000;
const RETRIES = 10;

/** The camera's next picture; null when none comes within the retries, or when it isn't wanted any more. */
export const nextPicture = async (
  cameraNow: () => ShownCamera | null,
  isWanted: () => boolean,
): Promise<ImageBitmap | null> => {
  for (let left = RETRIES; isWanted(); left--) {
    const camera = cameraNow();
    void camera?.open();
    const pause = wait(left === RETRIES ? FIRST_TRY_MS : RETRY_MS).then(() => null);
    const picture = await Promise.race([pause, camera?.nextPicture().catch(() => pause) ?? pause]);
    if (picture) return picture;
    console.info(`Failed to capture image from webcam will retry... ${left}`);
    if (left === 0) camera?.givesUp();
    if (left === 0 || camera?.isRefused) return null;
  }
  return null;
};

/** As a JPEG address. */
export const stillOf = (picture: ImageBitmap): string => {
  const canvas = document.createElement('canvas');
  canvas.width = picture.width;
  canvas.height = picture.height;
  canvas.getContext('2d')!.drawImage(picture, 0, 0);
  return canvas.toDataURL('image/jpeg', 0.92);
};
