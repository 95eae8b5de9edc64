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

/** Shows a camera in the element until the answer is called, which releases the camera. */
export const showCamera = (video: HTMLVideoElement, id: string): (() => void) => {
  let isWanted = true;
  const release = (stream: MediaStream) => {
    for (const track of stream.getTracks()) track.stop();
  };
  const opened = navigator.mediaDevices.getUserMedia({
    audio: false,
    video: { deviceId: id, width: { ideal: 1280 }, height: { ideal: 720 } },
  });
  opened
    .then(async (stream) => {
      if (!isWanted) return release(stream);
      video.srcObject = stream;
      await video.play();
    })
    .catch((error: Error) => isWanted && console.warn('WebcamCapture:', error.message));
  return () => {
    isWanted = false;
    opened.then(release, () => {});
    video.srcObject = null;
  };
};

const RETRY_MS = 1000;

/** The current picture as a JPEG address; null when the camera gives none within the retries, or isn't wanted any more. */
export const takeStill = async (
  videoOf: () => HTMLVideoElement | null,
  isWanted: () => boolean,
  retries: number,
): Promise<string | null> => {
  for (let left = retries; isWanted(); left--) {
    const video = videoOf();
    if (video && hasPicture(video)) return stillOf(video);
    console.info(`Failed to capture image from webcam will retry... ${left}`);
    if (left <= 0) return null;
    await Promise.race([wait(RETRY_MS), video && firstPicture(video)].filter(Boolean));
  }
  return null;
};

const hasPicture = ({ readyState, videoWidth }: HTMLVideoElement): boolean =>
  readyState >= HTMLMediaElement.HAVE_CURRENT_DATA && videoWidth > 0;

const firstPicture = (video: HTMLVideoElement): Promise<unknown> =>
  new Promise((shown) => video.addEventListener('loadeddata', shown, { once: true }));

const stillOf = (video: HTMLVideoElement): string => {
  const canvas = document.createElement('canvas');
  canvas.width = video.videoWidth;
  canvas.height = video.videoHeight;
  canvas.getContext('2d')!.drawImage(video, 0, 0);
  return canvas.toDataURL('image/jpeg', 0.92);
};
