/*
 * Offers a colour menu for `strokeKey` and writes the chosen key alone, where the outline menu of
 * FillAndStrokeForm may also change fill and thickness.
 */
import { INK_COLOR, LABEL_COLOR } from '../../render/colors';
import { PanelMenu } from '../../widgets/PanelMenu';
import type { ObjectFormProps } from '../objectPanel';
import { ColorChoices } from './ColorChoices';

/**
 * HIDDEN_COLOR is not among these choices, unlike in the fill and outline menus.
 */
const colors = { [INK_COLOR]: 'Ink Color', [LABEL_COLOR]: 'Label Color' };

/** Chooses the colour of a line or a drawing. */
export const DrawStrokeForm = ({ config, change }: ObjectFormProps) => (
  <PanelMenu name="Color" opens="left">
    <ColorChoices chosen={config.strokeKey} common={colors} onChoose={(key) => change('strokeKey', key)} />
  </PanelMenu>
);
