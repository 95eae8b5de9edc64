import { printsColors } from '../../model/labelForPrinter';
import { useAppState } from '../../widgets/appStore';
import type { ObjectFormProps } from '../objectPanel';
import { PicturePlace } from './PicturePlace';
import { PictureTones } from './PictureTones';

/** How a picture of the design is drawn. */
export const ImageForm = ({ config, change }: ObjectFormProps) => {
  const isColored = useAppState(printsColors);
  return (
    <>
      {!isColored && <PictureTones hasPalette config={config} change={change} />}
      <PicturePlace config={config} change={change} />
    </>
  );
};
