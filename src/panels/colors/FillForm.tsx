import { HIDDEN_COLOR, INK_COLOR, LABEL_COLOR } from '../../render/colors';
import { PanelMenu } from '../../widgets/PanelMenu';
import type { SettingsProps } from '../objectPanel';
import { ColorChoices } from './ColorChoices';

interface FillFormProps extends SettingsProps {
  /** Pictures are tinted in one of the design's own colours. */
  readonly isImage?: boolean;
}

const colors = { [HIDDEN_COLOR]: 'Transparent', [INK_COLOR]: 'Ink Color', [LABEL_COLOR]: 'Label Color' };

/** Chooses the colour of the letters, of a shape's inside or of a one-colour picture. */
export const FillForm = ({ config, change, isImage }: FillFormProps) => (
  <PanelMenu name="Color" opens="right">
    <ColorChoices
      chosen={config.fillKey}
      common={colors}
      isLimited={isImage}
      onChoose={(key) => change('fillKey', key)}
    />
  </PanelMenu>
);
