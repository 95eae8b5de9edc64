/*
 * Two editor parts around the same webcam component, tied by the device id in the variable's
 * config: one writes the chosen id, the other passes it to the camera and makes each photo the
 * variable's value.
 */
import { CAMERA_DEVICE_ID_KEY } from '../../model/variableKinds';
import type { VariableEditorProps } from '../variableEditor';
import { isPhotoMissing } from './missingPhoto';
import { WebcamCapture } from './WebcamCapture';

/** The camera in the place of the variable's value, which its photos become. */
export const CameraValue = ({ variable, field, config }: VariableEditorProps) => (
  <WebcamCapture
    cameraId={config[CAMERA_DEVICE_ID_KEY]}
    onCapture={field.change}
    isPhotoMissing={!variable.dataBacked && isPhotoMissing(field.value)}
    showControls
  />
);

export const CameraChoice = ({ config, change }: VariableEditorProps) => (
  <div>
    Choose a camera:
    <WebcamCapture
      cameraId={config[CAMERA_DEVICE_ID_KEY]}
      onCameraChange={(id) => change(CAMERA_DEVICE_ID_KEY, id)}
    />
  </div>
);
