/*
 * Shows two menus side by side, one for the kind of text and one with sliders for its spacing.
 * Which kind is marked is worked out from config, and choosing one writes its whole group of
 * settings. The character slider holds thousandths but shows and takes em: a typed 0.25 becomes
 * 250 and is displayed as 0.25 em.
 */
import { SimpleGrid } from '@mantine/core';
import { roundToPrecision } from '../../lib/numbers';
import { OrvPopper } from '../../widgets/OrvPopper';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import { FieldSlider } from '../../widgets/Slider';
import type { ObjectFormProps } from '../objectPanel';
import { textKinds } from './textKinds';

const SLIDER_WIDTH = 195;
/** Spaces between characters are stored in thousandths of the letters' height. */
const EM = 1000;

/** How the text runs, and how far its characters and lines stand apart. */
export const TextSpacingForm = ({ config, change }: ObjectFormProps) => (
  <SimpleGrid cols={2} spacing={4}>
    <PanelMenu name="Kind" opens="right" staysOpen>
      {textKinds.map(({ name, help, isActive, settings }) => (
        <OrvPopper key={name} content={help}>
          <Choice
            isChosen={isActive(config)}
            onChoose={() => {
              // The order of the table is kept: from Circle to Word-Wrap, curved goes off first
              // and multiline on last.
              for (const [key, value] of Object.entries(settings)) change(key, value);
            }}
          >
            {name}
          </Choice>
        </OrvPopper>
      ))}
    </PanelMenu>
    <PanelMenu
      name="Spacing"
      opens="left"
      controls={
        <>
          <FieldSlider
            name="charSpacing"
            description="Character"
            min={-500}
            max={1500}
            step={5}
            resetValue={0}
            formatDisplayValue={(value) => `${roundToPrecision(value / EM, 3)} em`}
            formatEditValue={(value) => value / EM}
            parseEditValue={(text) => Math.round(Number(text) * EM)}
            style={{ width: SLIDER_WIDTH }}
          />
          <FieldSlider
            name="lineHeight"
            description="Line"
            min={0}
            max={3}
            step={0.01}
            style={{ width: SLIDER_WIDTH }}
          />
        </>
      }
    />
  </SimpleGrid>
);
