/*
 * Lists the three ways to put an image on the label, each with the help that tells when to take
 * it. Static asks for files first and then adds what was chosen; Catalog and Dynamic request a new
 * object of their type directly.
 */
import { requestAdd } from '../../actions/objects/add';
import { addPictureFiles } from '../../actions/objects/pictureFiles';
import { ELEMENT_IMAGE_CATALOG, ELEMENT_IMAGE_DYNAMIC } from '../../model/constants';
import type { AppThunk } from '../../model/store';
import { chooseImages } from '../../panels/picture/imageFiles';
import type { ToolChoice } from './ToolMenu';

/** Asks for a picture file and puts it onto the label. */
const openImage = (): AppThunk<Promise<void>> => async (dispatch) => {
  const question = { title: 'Choose Image', message: 'Add an image to this label.', pdf: true };
  // The dialog is awaited before anything is dispatched, so the design stays untouched while it is
  // open, and also if asking fails.
  await dispatch(addPictureFiles(await chooseImages(question)));
};

/**
 * The array's order is the menu's order. Calling `openImage()` here only makes the thunk; the
 * question appears when it is dispatched, anew each time.
 */
export const imageChoices: readonly ToolChoice[] = [
  {
    title: 'Static',
    choose: openImage(),
    help: [
      'Static Image (Simple)',
      'Import a single image and save inside the design document.',
      'Use this when the image will not change.',
    ],
  },
  {
    title: 'Catalog',
    choose: requestAdd({ type: ELEMENT_IMAGE_CATALOG }),
    help: [
      'Image Catalog (Intermediate)',
      'Import many images and save inside the design document.',
      'Use this when the image needs to be swapped between a few known choices.',
      'Catalogs can change their selected image based on Data Variables.',
    ],
  },
  {
    title: 'Dynamic',
    choose: requestAdd({ type: ELEMENT_IMAGE_DYNAMIC }),
    help: [
      'Dynamic Image (Advanced)',
      'Load images from a folder on your computer or from HTTP URLs. To save space, image data is not saved inside the design document.',
      'Use this when the image needs to be swapped between many (possibly unknown) choices.',
      'Dynamic Images can change their source image based on Data Variables.',
    ],
  },
];
