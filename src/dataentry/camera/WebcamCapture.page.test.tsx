import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { updateUI } from '../../actions/window/ui';
import { UI_TAB_DATA, UI_TAB_PRINT } from '../../model/constants';
import { show } from '../../widgets/testing/show';
import { ShownCamera } from './cameraPicture';
import { type Webcam, WebcamCapture } from './WebcamCapture';

const told = vi.hoisted(() => new Set<(state: string) => unknown>());
vi.mock('../../messages/window/messages', () => ({
  notify: () => {},
  request: async () => {},
  onMessage: (_name: string, handler: (state: string) => unknown) => {
    told.add(handler);
    return () => told.delete(handler);
  },
}));
/** All that waits is four times as fast. */
vi.mock('../../lib/promises', async (original) => {
  const promises = await original<typeof import('../../lib/promises')>();
  return { ...promises, wait: (ms: number) => promises.wait(ms / 4) };
});
vi.mock('./facePhoto', () => ({
  prepareFacePhotos: async () => {},
  facePhoto: async (still: string) => {
    await new Promise((done) => setTimeout(done, 500));
    return still;
  },
}));

/** The desk's camera: whoever stands before it is one colour. */
let camera = {
  visitor: 'red',
  isStalled: false,
  refusal: null as string | null,
  streams: [] as MediaStream[],
};

const isInUse = () => camera.streams.some((stream) => stream.active);

const plug = (isThere: boolean) => {
  const device = { kind: 'videoinput', deviceId: 'desk', label: 'Desk Camera (0c45:6366)' };
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockImplementation(async () =>
    isThere ? [device as MediaDeviceInfo] : [],
  );
  camera.refusal = isThere ? null : 'NotFoundError';
  if (!isThere)
    for (const track of camera.streams.flatMap((stream) => stream.getTracks())) {
      track.stop();
      track.dispatchEvent(new Event('ended'));
    }
  navigator.mediaDevices.dispatchEvent(new Event('devicechange'));
};

/** A canvas begins with a black picture, so its film runs before anyone watches. */
const canvas = document.createElement('canvas');
const film = canvas.captureStream();
setInterval(() => {
  if (camera.isStalled) return;
  const context = canvas.getContext('2d')!;
  context.fillStyle = camera.visitor;
  context.fillRect(0, 0, canvas.width, canvas.height);
}, 20);

beforeEach(() => {
  camera = { visitor: 'red', isStalled: false, refusal: null, streams: [] };
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async () => {
    if (camera.refusal) throw new DOMException('', camera.refusal);
    const stream = film.clone();
    camera.streams.push(stream);
    return stream;
  });
  plug(true);
});

const colorOf = async (photo: string): Promise<string> => {
  const image = new Image();
  image.src = photo;
  await image.decode();
  const context = document.createElement('canvas').getContext('2d')!;
  context.drawImage(image, 0, 0);
  const [red, , blue] = context.getImageData(9, 9, 1, 1).data;
  return red! > 200 ? 'red' : blue! > 200 ? 'blue' : 'nobody';
};

const showCamera = () => {
  const photos: string[] = [];
  const webcam: { current: Webcam | null } = { current: null };
  const { store } = show(
    <WebcamCapture
      ref={webcam}
      onCapture={async (photo) => photos.push(await colorOf(photo))}
      showControls
    />,
  );
  store.dispatch(updateUI({ ...store.getState().ui, tabIndex: UI_TAB_DATA }));
  return { store, photos, capture: () => webcam.current!.capture() };
};

const usePhoto = page.getByRole('button', { name: 'Use Photo' });

test.each([
  ['NotAllowedError', 'This computer does not let Tavrel use the camera.'],
  ['NotReadableError', 'Another program may be using it.'],
])('A camera that does not open (%s) says why, and takes a photo once it does', async (refusal, reason) => {
  camera.refusal = refusal;
  const { photos, capture } = showCamera();
  await expect.element(page.getByRole('status')).toHaveTextContent(reason);
  expect(await capture()).toBeNull();
  camera.refusal = null;
  await userEvent.click(usePhoto);
  await expect.poll(() => photos).toEqual(['red']);
  await expect.element(page.getByRole('status')).not.toBeInTheDocument();
});

test('Visitors who come faster than their photos are worked on get their own faces', async () => {
  const { photos, capture } = showCamera();
  await expect.element(usePhoto).toBeVisible();
  const taken: Promise<string | null>[] = [];
  for (const visitor of ['red', 'blue', 'red']) {
    camera.visitor = visitor;
    await new Promise((seen) => setTimeout(seen, 100));
    taken.push(capture());
    await new Promise((gone) => setTimeout(gone, 200));
  }
  const colors = (await Promise.all(taken)).map((photo) => colorOf(photo!));
  expect(await Promise.all(colors)).toEqual(['red', 'blue', 'red']);
  expect(photos).toEqual(['red', 'blue', 'red']);
});

test('A camera that stalls or is unplugged never gives the picture of the visitor before', async () => {
  const { photos, capture } = showCamera();
  await userEvent.click(usePhoto);
  await expect.poll(() => photos).toEqual(['red']);

  camera.isStalled = true;
  camera.visitor = 'blue';
  // A picture may be on its way.
  await expect.poll(capture, { timeout: 10_000 }).toBeNull();
  await expect.element(page.getByRole('status')).toHaveTextContent('The camera gives no picture.');
  camera.isStalled = false;
  await capture();
  expect(photos.at(-1)).toBe('blue');

  const unplugged = capture();
  plug(false);
  await unplugged;
  await expect.element(page.getByRole('status')).toHaveTextContent('No camera was found.');
  expect(await capture()).toBeNull();
  camera.visitor = 'red';
  plug(true);
  await userEvent.click(usePhoto);
  await expect.poll(() => photos.at(-1)).toBe('red');
});

test.each([null, 'NotReadableError'])(
  'A camera that answers late (%s) leaves the place to the one chosen since',
  async (refusal) => {
    let answer = (): void => {};
    const late = new Promise<void>((resolve) => {
      answer = resolve;
    });
    vi.mocked(navigator.mediaDevices.getUserMedia).mockImplementationOnce(async () => {
      await late;
      if (refusal) throw new DOMException('', refusal);
      return film.clone();
    });
    const video = document.createElement('video');
    new ShownCamera(video, 'slow', () => {}).release();
    const chosen = new ShownCamera(video, 'desk', () => {});
    await expect.poll(() => video.srcObject).not.toBeNull();
    answer();
    await new Promise((done) => setTimeout(done, 50));
    expect(video.srcObject).toBe(camera.streams[0]);
    chosen.release();
    expect(video.srcObject).toBeNull();
  },
);

test('The camera is in use only while it shows', async () => {
  const { store } = showCamera();
  await expect.element(usePhoto).toBeVisible();
  expect(isInUse()).toBe(true);
  store.dispatch(updateUI({ ...store.getState().ui, tabIndex: UI_TAB_PRINT }));
  await expect.poll(isInUse).toBe(false);
  store.dispatch(updateUI({ ...store.getState().ui, tabIndex: UI_TAB_DATA }));
  await expect.poll(isInUse).toBe(true);
  await userEvent.click(page.getByRole('button', { name: 'Pause Camera' }));
  await expect.poll(isInUse).toBe(false);
  await userEvent.click(page.getByRole('button', { name: 'Show Camera' }));
  await expect.poll(isInUse).toBe(true);
  for (const tell of told) tell('suspend');
  await expect.poll(isInUse).toBe(false);
  for (const tell of told) tell('resume');
  expect(isInUse()).toBe(false);
  await expect.poll(isInUse).toBe(true);
  await expect.element(usePhoto).toBeVisible();
});
