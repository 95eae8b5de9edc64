/*
 * Shows a colour picker for the fill or the line while the stored key is a custom colour, and
 * writes what is picked back under the same key. The key is the only switch: nothing else
 * remembers that a picker is open, so choosing another kind of colour removes it. Both exported
 * components share one picker, which reads from the printer's configuration whether CMYK is shown.
 */
import { COLOR_SPACE, COLOR_SPACE_CMYK } from '../../model/constants';
import { printsColors } from '../../model/labelForPrinter';
import { isKeyCustomColor } from '../../render/colors';
import { useAppState } from '../../widgets/appStore';
import { OrvColor } from '../../widgets/OrvColor';
import type { SettingsProps } from '../objectPanel';

/** Picks the fill, once a colour of its own is chosen for it. */
export const FillCustomColor = ({ config, change }: SettingsProps) =>
  isKeyCustomColor(config.fillKey) && (
    <ColorPicker title="Custom Color" color={config.fillKey} onPick={(color) => change('fillKey', color)} />
  );

/** The same for the outline or the line. */
export const CustomLineColor = ({ config, change }: SettingsProps) => {
  // Read before the key is checked, because a hook must run on every render, whichever key is
  // chosen.
  const offersAll = useAppState(printsColors);
  return (
    isKeyCustomColor(config.strokeKey) &&
    offersAll && (
      <ColorPicker
        title="Custom Line Color"
        color={config.strokeKey}
        onPick={(color) => change('strokeKey', color)}
      />
    )
  );
};

interface ColorPickerProps {
  readonly title: string;
  readonly color: string;
  readonly onPick: (color: string) => void;
}

const ColorPicker = ({ title, color, onPick }: ColorPickerProps) => {
  const showCmyk = useAppState(
    ({ labelConfig }) => labelConfig.printerConfig[COLOR_SPACE] === COLOR_SPACE_CMYK,
  );
  return (
    <div>
      <div className="section-heading">{title}</div>
      <OrvColor color={color} onColorChange={onPick} showCmyk={showCmyk} width="100%" />
    </div>
  );
};
