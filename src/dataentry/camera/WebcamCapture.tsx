import { ActionIcon, Button, Loader } from '@mantine/core';
import { Pause, Play } from 'lucide-react';
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { wait } from '../../lib/promises';
import { onMessage } from '../../messages/window/messages';
import { UI_TAB_DATA } from '../../model/constants';
import { useAppState } from '../../widgets/appStore';
import { ListField } from '../../widgets/ListField';
import styles from './camera.module.css';
import { type CameraDevice, listCameras, showCamera, takeStill } from './cameraPicture';
import { facePhoto, prepareFacePhotos } from './facePhoto';

/** Cameras need a moment after the computer woke. */
const WAKE_MS = 3000;
const RETRIES = 10;

export interface Webcam {
  /** Takes a photo and hands it over. Gives none when the camera has no picture in time, or when there is no camera. */
  capture(): Promise<string | null>;
}

interface WebcamCaptureProps {
  /** Is given each photo; without it no picture is shown. */
  readonly onCapture?: (photo: string) => unknown;
  /** The first photo is taken without being asked, unless a camera was chosen. */
  readonly isPhotoMissing?: boolean;
  readonly cameraId?: string | null;
  /** Is told which camera the user chose; without it there is no choice. */
  readonly onCameraChange?: (id: string) => unknown;
  /** Lets the user pause the picture. */
  readonly showControls?: boolean;
  readonly ref?: Ref<Webcam>;
}

/** A camera of the computer, which is in use only while the Data tab shows. */
export const WebcamCapture = (props: WebcamCaptureProps) => {
  const isShown = useAppState(({ ui }) => ui.tabIndex === UI_TAB_DATA);
  return isShown ? <ShownWebcam {...props} /> : null;
};

const ShownWebcam = (props: WebcamCaptureProps) => {
  const { onCapture, cameraId, onCameraChange, showControls = false, ref } = props;
  const [cameras, setCameras] = useState<readonly CameraDevice[] | null>(null);
  const [isPaused, setPaused] = useState(false);
  const [isLoading, setLoading] = useState(true);
  const [isCapturing, setCapturing] = useState(false);
  const video = useRef<HTMLVideoElement>(null);
  const capturing = useRef<Promise<string | null>>(null);
  const isLive = Boolean(onCapture);
  const selected = cameraId || cameras?.[0]?.id || null;

  /** What the owner says now, for what began earlier. */
  const latest = useRef({ ...props, isShown: true });
  useEffect(() => {
    latest.current = { ...props, isShown: true };
  });
  useEffect(
    () => () => {
      latest.current.isShown = false;
    },
    [],
  );

  const takePhoto = async (isAsked: boolean): Promise<string | null> => {
    setCapturing(true);
    try {
      const still = await takeStill(
        () => video.current,
        () => latest.current.isShown,
        RETRIES,
      );
      if (!still) return null;
      const photo = await facePhoto(still);
      // A value may have come meanwhile, and another camera in the place of this one.
      if (!isAsked && !(latest.current.isPhotoMissing && latest.current.isShown)) return null;
      await latest.current.onCapture?.(photo);
      return photo;
    } finally {
      capturing.current = null;
      setCapturing(false);
      setLoading(false);
      setPaused(false);
    }
  };
  const capture = (isAsked = true) => {
    capturing.current ??= takePhoto(isAsked);
    return capturing.current;
  };
  // Nobody waits for a camera that isn't there.
  useImperativeHandle(ref, () => ({
    capture: async () => ((await listCameras()).length > 0 && isLive ? capture() : null),
  }));

  useEffect(() => {
    const list = () =>
      listCameras().then(setCameras, (error: Error) => console.warn('WebcamCapture:', error.message));
    void list();
    navigator.mediaDevices.addEventListener('devicechange', list);
    return () => navigator.mediaDevices.removeEventListener('devicechange', list);
  }, []);

  const first = cameras?.[0]?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a camera that has just been found is taken
  useEffect(() => {
    if (cameraId || !first) return;
    onCameraChange?.(first);
    if (isLive && props.isPhotoMissing) void capture(false);
  }, [first]);

  useEffect(() => {
    if (!isLive || isPaused || !selected || !video.current) return;
    void prepareFacePhotos();
    return showCamera(video.current, selected);
  }, [isLive, isPaused, selected]);

  useEffect(() => {
    let isAwake = true;
    return onMessage('power', async (state) => {
      isAwake = state === 'resume';
      if (!isAwake) return setPaused(true);
      await wait(WAKE_MS);
      if (isAwake) setPaused(false);
    });
  }, []);

  // After so long the button shows, whose press tries again.
  useEffect(() => {
    if (!isLoading || !selected) return;
    const timer = setTimeout(() => setLoading(false), RETRIES * 1000);
    return () => clearTimeout(timer);
  }, [isLoading, selected]);

  const choose = (id: string | null) => {
    if (!id || id === selected) return;
    setLoading(true);
    onCameraChange?.(id);
  };
  return (
    <div className={styles.camera}>
      {onCameraChange && (
        <ListField
          face={cameras?.find(({ id }) => id === selected)?.name || 'Camera'}
          current={selected}
          entries={(cameras ?? []).map(({ id, name }) => ({ value: id, text: name }))}
          onChoose={choose}
        />
      )}
      {isLive && showControls && (
        <ActionIcon
          color={isPaused ? 'green' : 'red'}
          aria-label={isPaused ? 'Show Camera' : 'Pause Camera'}
          onClick={() => setPaused(!isPaused)}
        >
          {isPaused ? <Play size={16} strokeWidth={1.75} /> : <Pause size={16} strokeWidth={1.75} />}
        </ActionIcon>
      )}
      {isLive && !isPaused && (isLoading || !selected) && (
        <div className={styles.loading}>
          <Loader size="xs" />
          Loading Camera
        </div>
      )}
      {isLive && !isPaused && selected && (
        <>
          <video
            ref={video}
            className={styles.picture}
            hidden={isLoading}
            muted
            playsInline
            disablePictureInPicture
            onLoadedData={() => setLoading(false)}
          />
          {!isLoading && (
            <Button fullWidth disabled={isCapturing} onClick={() => capture()}>
              Use Photo
            </Button>
          )}
        </>
      )}
    </div>
  );
};
