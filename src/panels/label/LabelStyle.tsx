/*
 * Renders the Style section of the label settings: a colour button each for ink and label
 * background, and a menu of on-screen shapes. The controls read and write their settings through
 * useField, so the section has to stand inside a FormScope whose form holds those names. The shape
 * menu stores preset corner values from outlines, while outlineOf decides from the stored label
 * whether the roundness slider is offered as well.
 */
import { Stack, UnstyledButton } from '@mantine/core';
import { COLOR_SPACE, COLOR_SPACE_CMYK, DefeatWhite } from '../../model/constants';
import { printsColors } from '../../model/labelForPrinter';
import { useAppState } from '../../widgets/appStore';
import { CheckboxField } from '../../widgets/CheckboxField';
import { ColorChip } from '../../widgets/ColorChip';
import { ControlRow } from '../../widgets/ControlRow';
import { useField } from '../../widgets/form/FormScope';
import { OrvColor } from '../../widgets/OrvColor';
import { OrvPopper } from '../../widgets/OrvPopper';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import { FieldSlider } from '../../widgets/Slider';
import styles from './label.module.css';
import { outlineOf, outlines } from './outline';

/** The colours of ink and label, and the outline on the screen. */
export const LabelStyle = () => {
  const label = useAppState(({ labelConfig }) => labelConfig);
  // A shape counts as chosen only when its value equals this one exactly: 0.05 marks Rounded,
  // while a slider position of 0.1 marks none of them.
  const round = useField('roundPercent');
  // Decides whether the popup of the Label button also holds the Print Background checkbox. The
  // Ink button is not given it and so has no such checkbox.
  const isFullColor = useAppState(printsColors);
  return (
    <>
      <div className="section-heading">Style</div>
      <ControlRow isLarge name="Style">
        <ColorButton name="ink" title="Ink" note="Change the ink color." plain={['#000000']} />
        <ColorButton
          name="fill"
          title="Label"
          note="Change the label background color."
          plain={['#FFFFFF', DefeatWhite]}
          offersPrint={isFullColor}
        />
        <OrvPopper
          position="top right"
          content="Change the shape of the label on-screen. This has no effect on printing."
        >
          <div className={styles.shape}>
            <PanelMenu
              name="Shape"
              opens="left"
              controls={
                outlineOf(label).isBarbell ? undefined : (
                  <FieldSlider
                    name="roundPercent"
                    description="Corner Roundness"
                    min={0}
                    max={0.499}
                    step={0.001}
                    formatDisplayValue={percentOfRadius}
                  />
                )
              }
            >
              {outlines.map(([name, value]) => (
                <Choice key={name} isChosen={round.value === value} onChoose={() => round.change(value)}>
                  {name}
                </Choice>
              ))}
            </PanelMenu>
          </div>
        </OrvPopper>
      </ControlRow>
    </>
  );
};

/** A radius of half the shorter side is all of it. */
export const percentOfRadius = (value: number): string => `${Math.round(value * 2000) / 10}%`;

interface ColorButtonProps {
  /**
   * Serves as the field name for useField too, so it must be a key in the values of the
   * surrounding form. labelForm adds both names to the label's settings.
   */
  readonly name: 'ink' | 'fill';
  readonly title: string;
  readonly note: string;
  /** Colours that need no chip. */
  readonly plain: readonly string[];
  readonly offersPrint?: boolean;
}

/**
 * Opens the colour picker on a click and shows a chip beside the title for a colour that is set
 * and not plain. The value is put in upper case before it is looked up, so entries of plain match
 * only when they are written that way: '#ffffff' becomes '#FFFFFF' and gets no chip on the Label
 * button.
 */
const ColorButton = ({ name, title, note, plain, offersPrint = false }: ColorButtonProps) => {
  const { value, change } = useField(name);
  // Any colour space other than CMYK, and a missing setting too, leaves the CMYK part of the
  // picker switched off.
  const showCmyk = useAppState(
    ({ labelConfig }) => labelConfig.printerConfig[COLOR_SPACE] === COLOR_SPACE_CMYK,
  );
  return (
    <OrvPopper
      on="click"
      hideOnScroll
      position="bottom center"
      content={
        <Stack gap={8}>
          <div className={styles.note}>{note}</div>
          <OrvColor color={value} onColorChange={change} showCmyk={showCmyk} />
          {offersPrint && (
            <OrvPopper position="bottom left" content="Include background color in final label.">
              <div>
                <CheckboxField name="printLabelBackground" label="Print Background" />
              </div>
            </OrvPopper>
          )}
        </Stack>
      }
    >
      <UnstyledButton className={styles.color}>
        {value && !plain.includes(value.toUpperCase()) && <ColorChip color={value} size={14} />}
        {title}
      </UnstyledButton>
    </OrvPopper>
  );
};
