import type { ObjectFormProps } from '../objectPanel';
import { PicturePlace } from './PicturePlace';
import { PictureTones } from './PictureTones';

/** How a picture of the design is drawn. */
export const ImageForm = ({ config, change }: ObjectFormProps) => (
  <>
    <PictureTones hasPalette config={config} change={change} />
    <PicturePlace config={config} change={change} />
  </>
);
