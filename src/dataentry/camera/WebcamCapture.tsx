import { ActionIcon, Alert, Button, Loader, Stack } from '@mantine/core';
import { Pause, Play } from 'lucide-react';
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { SerialQueue } from '../../lib/serialQueue';
import { UI_TAB_DATA } from '../../model/constants';
import { useAppState } from '../../widgets/appStore';
import { ListField } from '../../widgets/ListField';
import styles from './camera.module.css';
import { type CameraProblem, listCameras, nextPicture, ShownCamera, stillOf } from './cameraPicture';
import { facePhoto, prepareFacePhotos } from './facePhoto';
import { useCameras } from './useCameras';
import { usePause } from './usePause';

const problemTexts: Readonly<Record<CameraProblem, string>> = {
  missing: 'No camera was found.',
  refused: 'This computer does not let Tavrel use the camera.',
  busy: 'The camera does not open. Another program may be using it.',
  silent: 'The camera gives no picture.',
};

export interface Webcam {
  /**
   * Takes a photo at once, also while the one before is still worked on: the next visitor may stand there soon. With
   * `isKept` it is handed over, too. Gives none when the camera has no picture in time, or when there is no camera.
   */
  capture(isKept?: boolean): Promise<string | null>;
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

/** Finding a face takes all of the computer. */
const faces = new SerialQueue();

/** A camera of the computer, which is in use only while the Data tab shows. */
export const WebcamCapture = (props: WebcamCaptureProps) => {
  const isShown = useAppState(({ ui }) => ui.tabIndex === UI_TAB_DATA);
  return isShown ? <ShownWebcam {...props} /> : null;
};

const ShownWebcam = (props: WebcamCaptureProps) => {
  const { onCapture, cameraId, onCameraChange, showControls = false, ref } = props;
  const cameras = useCameras();
  const [isPaused, setPaused] = usePause();
  const [isLoading, setLoading] = useState(true);
  const [isCapturing, setCapturing] = useState(false);
  const [problem, setProblem] = useState<CameraProblem | null>(null);
  const video = useRef<HTMLVideoElement>(null);
  const camera = useRef<ShownCamera>(null);
  const capturing = useRef<Promise<string | null>>(null);
  const isLive = Boolean(onCapture);
  const selected = cameraId || (cameras?.[0]?.id ?? null);
  const isPresent = cameras?.some(({ id }) => id === selected);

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

  const unfinished = useRef(0);
  const takePhoto = async (isAsked: boolean, isKept = true): Promise<string | null> => {
    unfinished.current++;
    setCapturing(true);
    try {
      // Until then the camera has got used to the light.
      if (!isAsked) await prepareFacePhotos();
      const picture = await nextPicture(
        () => camera.current,
        () => latest.current.isShown,
      );
      if (!picture) return null;
      const still = stillOf(picture);
      const photo = await faces.add(() => facePhoto(still));
      // A value may have come meanwhile, and another camera in the place of this one.
      if (!isAsked && !(latest.current.isPhotoMissing && latest.current.isShown)) return null;
      if (isKept) await latest.current.onCapture?.(photo);
      return photo;
    } finally {
      unfinished.current--;
      setCapturing(unfinished.current > 0);
      setLoading(false);
      setPaused(false);
    }
  };
  const capture = (isAsked = true) => {
    capturing.current ??= takePhoto(isAsked).finally(() => {
      capturing.current = null;
    });
    return capturing.current;
  };
  // Nobody waits for a camera that isn't there.
  useImperativeHandle(ref, () => ({
    capture: async (isKept) => ((await listCameras()).length > 0 && isLive ? takePhoto(true, isKept) : null),
  }));

  const first = cameras?.[0]?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a camera that has just been found is taken
  useEffect(() => {
    if (cameraId || !first) return;
    onCameraChange?.(first);
    if (isLive && props.isPhotoMissing) void capture(false);
  }, [first]);

  // A camera that was unplugged gives way to another one, and takes its place again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    if (!isLive || isPaused || selected === null || !cameras || !video.current) return;
    void prepareFacePhotos();
    setProblem(null);
    const shown = new ShownCamera(video.current, selected, setProblem);
    camera.current = shown;
    const isWanted = () => camera.current === shown;
    // After so long the button shows all the same: its press tries again.
    void nextPicture(() => shown, isWanted).then(() => isWanted() && setLoading(false));
    return () => {
      camera.current = null;
      shown.release();
    };
  }, [isLive, isPaused, selected, isPresent]);

  const shownProblem = cameras?.length === 0 ? 'missing' : problem;
  const choose = (id: string | null) => {
    if (!id || id === selected) return;
    setLoading(true);
    onCameraChange?.(id);
  };
  return (
    <Stack gap={6}>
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
          {isPaused ? <Play /> : <Pause />}
        </ActionIcon>
      )}
      {isLive && !isPaused && (isLoading || selected === null) && (
        <div className={styles.loading}>
          <Loader size="xs" />
          Loading Camera
        </div>
      )}
      {isLive && !isPaused && (shownProblem || !cameras) && (
        // Keeps its place until the cameras are known: the fields below must not move away from a click.
        <Alert color="amber" p="sm" role="status" style={{ visibility: shownProblem ? undefined : 'hidden' }}>
          {problemTexts[shownProblem ?? 'missing']}
        </Alert>
      )}
      {isLive && !isPaused && selected !== null && (
        <>
          <video
            ref={video}
            className={styles.picture}
            hidden={isLoading || (shownProblem !== null && shownProblem !== 'silent')}
            muted
            playsInline
            autoPlay
            disablePictureInPicture
          />
          {!isLoading && (
            <Button fullWidth disabled={isCapturing} onClick={() => capture()}>
              Use Photo
            </Button>
          )}
        </>
      )}
    </Stack>
  );
};
