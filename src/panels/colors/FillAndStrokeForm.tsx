/*
 * Puts the fill menu and the outline menu side by side, with the pickers for custom colours below.
 * A choice of fill writes one value, while a choice of outline goes through `outlineSettings` and
 * may change fill and thickness too. The outline menu holds the thickness and dash sliders only
 * while there is an outline and `hasInlineStroke` is off.
 */
import { SimpleGrid } from '@mantine/core';
import { HIDDEN_COLOR, INK_COLOR, LABEL_COLOR } from '../../render/colors';
import { PanelMenu } from '../../widgets/PanelMenu';
import type { ObjectFormProps } from '../objectPanel';
import { ColorChoices } from './ColorChoices';
import { CustomLineColor, FillCustomColor } from './CustomColor';
import { FillForm } from './FillForm';
import { outlineSettings } from './outlineSettings';
import { hasOutline, StrokeForm } from './StrokeForm';

interface FillAndStrokeProps extends ObjectFormProps {
  readonly isText?: boolean;
  /** The outline's thickness stands above, not in the menu. */
  readonly hasInlineStroke?: boolean;
}

const outlines = { [HIDDEN_COLOR]: 'None', [INK_COLOR]: 'Ink Color', [LABEL_COLOR]: 'Label Color' };

/** Chooses the colours of the inside and of the outline. */
export const FillAndStrokeForm = (props: FillAndStrokeProps) => {
  const { config, change, isText = false, hasInlineStroke = false } = props;
  // One choice can write three values, each by its own `change` call. For a shape whose fill is no
  // custom colour, the ink colour gives `fillKey` the label colour, `strokeKey` the ink colour and
  // `strokeWidth` 4, or 1 for text. A custom fill is kept, and an outline outside the three common
  // keys writes `strokeKey` alone, so the thickness stays.
  const chooseOutline = (strokeKey: string) => {
    for (const [key, value] of Object.entries(outlineSettings(strokeKey, config, isText))) change(key, value);
  };
  return (
    <>
      <SimpleGrid cols={2} spacing={4}>
        <FillForm config={config} change={change} />
        <PanelMenu
          name="Outline"
          opens="left"
          controls={hasOutline(config) && !hasInlineStroke && <StrokeForm config={config} isText={isText} />}
        >
          <ColorChoices
            chosen={config.strokeKey}
            common={outlines}
            longestName={20}
            onChoose={chooseOutline}
          />
        </PanelMenu>
      </SimpleGrid>
      <FillCustomColor config={config} change={change} />
      <CustomLineColor config={config} change={change} />
    </>
  );
};
