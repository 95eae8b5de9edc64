/*
 * Draws the print options for labels in full colour. The output mode and the label's vector flag,
 * both read from the app state, decide what shows: when pictures are saved only the background
 * checkbox is left, and the colour restriction and quality slider appear only when vectors are
 * off.
 */
import { MOCK_IMAGE_QUALITY, MOCK_IMAGE_QUALITY_DEFAULT, MOCK_MODE_SAVE } from '../../model/constants';
import { useAppState } from '../../widgets/appStore';
import { FieldSlider } from '../../widgets/Slider';
import { OptionCheckbox } from '../OptionCheckbox';
import { outputMode } from '../output/outputMode';

/** How labels in full colour are drawn. Picture files are never drawn from vectors. */
export const FullColor = () => {
  // A stored legacy image mode comes back from outputMode as plain printing, so such labels still
  // get the vector checkbox.
  const savesPictures = useAppState((state) => outputMode(state) === MOCK_MODE_SAVE);
  const isVector = useAppState(({ labelConfig }) => labelConfig.fullSVG);
  return (
    <>
      {!savesPictures && <OptionCheckbox name="fullSVG" />}
      {!savesPictures && !isVector && (
        <>
          <OptionCheckbox name="restrictColors" />
          <FieldSlider
            name={MOCK_IMAGE_QUALITY}
            description="Quality"
            min={1}
            max={100}
            step={1}
            default={MOCK_IMAGE_QUALITY_DEFAULT}
            resetValue={MOCK_IMAGE_QUALITY_DEFAULT}
            formatDisplayValue={(quality) => `${quality}%`}
            stepperDownText="Less, Faster"
            stepperUpText="More, Slower"
            stepperStep={10}
          />
        </>
      )}
      <OptionCheckbox name="printLabelBackground" />
    </>
  );
};
