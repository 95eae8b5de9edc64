/*
 * Keeps a component's list of cameras current, reading it after mounting and again at each
 * devicechange event. Cleanup has to pass the same function, or the listener would stay.
 */
import { useEffect, useState } from 'react';
import { type CameraDevice, listCameras } from './cameraPicture';

/** The cameras that are plugged in; null until they are known. */
export const useCameras = (): readonly CameraDevice[] | null => {
  const [cameras, setCameras] = useState<readonly CameraDevice[] | null>(null);
  useEffect(() => {
    const list = () =>
      listCameras().then(setCameras, (error: Error) => {
        console.warn('useCameras:', error.message);
        // Empty rather than null, so that a failure doesn't look like waiting.
        setCameras([]);
      });
    void list();
    navigator.mediaDevices.addEventListener('devicechange', list);
    return () => navigator.mediaDevices.removeEventListener('devicechange', list);
  }, []);
  return cameras;
};
