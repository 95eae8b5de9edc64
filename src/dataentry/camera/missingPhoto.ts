import { KIND_PREFIX_CAMERA, variableSampleDataForKind } from '../../model/variableKinds';

/** Whether a camera variable with this value still waits for its first photo. */
export const isPhotoMissing = (value: unknown): boolean =>
  !value || value === variableSampleDataForKind(KIND_PREFIX_CAMERA);
