import { ELEMENT_IMAGE } from '../../model/constants';
import { urlOfPictureFile } from './pictureFiles';

/** Asks the design editor to add a picture. */
export interface AddImageRequest {
  readonly id: string;
  readonly type: typeof ELEMENT_IMAGE;
  /** The picture as a data URI. */
  readonly payload: string;
}

export const requestAddPayloadForImageUri = (payload: string): AddImageRequest => ({
  id: crypto.randomUUID(),
  type: ELEMENT_IMAGE,
  payload,
});

export const requestAddPayloadForImagePath = async (path: string): Promise<AddImageRequest> =>
  requestAddPayloadForImageUri(await urlOfPictureFile(path));
