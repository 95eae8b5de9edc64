/*
 * Offers the error correction level and the dimensions as menus, each only when the barcode's opts
 * provide for it. A choice is written straight to the config through change.
 */
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import type { SettingsProps } from '../objectPanel';

/**
 * The letter is what gets stored, the text is only shown: choosing "Q - 25%" sets eclevel to Q.
 */
const levels = { L: 'L - 7%', M: 'M - 15%', Q: 'Q - 25%', H: 'H - 30%' };

/** What a barcode of this kind takes from a list. */
export const BarcodeLists = ({ config, change }: SettingsProps) => {
  // Without a stored level, M shows as chosen. A version of null stands for Auto.
  const { opts = {}, eclevel = 'M', version = null } = config;
  // Anything but an array counts as no sizes, which hides the menu of dimensions.
  const sizes: readonly string[] = Array.isArray(opts.versions) ? opts.versions : [];
  return (
    <>
      {'eclevel' in opts && (
        <PanelMenu name="Error Correction">
          {Object.entries(levels).map(([level, name]) => (
            <Choice key={level} isChosen={eclevel === level} onChoose={() => change('eclevel', level)}>
              {name}
            </Choice>
          ))}
        </PanelMenu>
      )}
      {sizes.length > 0 && (
        <PanelMenu name={`Dimensions: ${version ?? 'Auto'}`}>
          <Choice isChosen={version === null} onChoose={() => change('version', null)}>
            Auto
          </Choice>
          {sizes.map((size) => (
            <Choice key={size} isChosen={version === size} onChoose={() => change('version', size)}>
              {size}
            </Choice>
          ))}
        </PanelMenu>
      )}
    </>
  );
};
