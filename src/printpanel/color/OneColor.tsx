/*
 * Offers the choice of dithering for labels printed in one colour, and a sensitivity slider that
 * exists only while the threshold kind is chosen. Both controls read their stored value from the
 * label's config and send changes through the form field of the same name.
 */
import { Text, UnstyledButton } from '@mantine/core';
import { roundToPrecision } from '../../lib/numbers';
import {
  DITHER_CONFIG_THRESHOLD_VALUE,
  DITHER_KIND,
  DITHER_KIND_THRESHOLD,
  DitherDescription,
  DitherKindMap,
  DitherKinds,
} from '../../model/constants';
import { useAppState } from '../../widgets/appStore';
import { useField } from '../../widgets/form/FormScope';
import { ListField } from '../../widgets/ListField';
import { OrvPopper } from '../../widgets/OrvPopper';
import { FieldSlider } from '../../widgets/Slider';
import styles from './color.module.css';

/** How greys become black dots. */
export const OneColor = () => {
  const { change } = useField(DITHER_KIND);
  const stored = useAppState(({ labelConfig }) => labelConfig.ditherKind);
  // A missing or unknown stored id falls back to the first kind for the face, the marked entry and
  // the threshold test alike. Nothing is stored by this, and the list must not be empty.
  const kind = DitherKindMap.get(stored) ?? DitherKinds[0]!;
  return (
    <>
      <OrvPopper
        content={
          <Text>
            {DitherDescription} This option affects text, drawing, and shapes. Setting to <b>Threshold</b>{' '}
            allows for sensitivity adjustment.
          </Text>
        }
      >
        <ListField
          face={`${kind.name} Dither`}
          entries={DitherKinds.map(({ id, name }) => ({ value: id, text: name }))}
          current={kind.id}
          onChoose={change}
        />
      </OrvPopper>
      {kind.id === DITHER_KIND_THRESHOLD && <GraySensitivity />}
    </>
  );
};

const GraySensitivity = () => {
  const { change } = useField(DITHER_CONFIG_THRESHOLD_VALUE);
  // The same 0.5 as the slider's default, so the first click on White or Black starts from what
  // the slider shows.
  const stored = useAppState(
    ({ labelConfig }) => labelConfig.ditherConfig[DITHER_CONFIG_THRESHOLD_VALUE] ?? 0.5,
  );
  // The value is a fraction but is shown and typed as a percentage: 0.25 reads 25%, and typing 30
  // gives 0.3. Rounding to three places removes floating-point residue, as 0.3 - 0.1 is
  // 0.19999999999999998.
  return (
    <FieldSlider
      name={DITHER_CONFIG_THRESHOLD_VALUE}
      description="Gray Sensitivity"
      min={0.01}
      max={0.99}
      step={0.005}
      default={0.5}
      showSteppers={false}
      formatDisplayValue={(value) => `${Math.round(value * 100)}%`}
      formatEditValue={(value) => Math.round(value * 100)}
      parseEditValue={(text) => Number(text) / 100}
      before={
        <UnstyledButton className={styles.end} onClick={() => change(roundToPrecision(stored - 0.1, 3))}>
          White
        </UnstyledButton>
      }
      after={
        <UnstyledButton
          className={styles.end}
          data-black
          onClick={() => change(roundToPrecision(stored + 0.1, 3))}
        >
          Black
        </UnstyledButton>
      }
    />
  );
};
