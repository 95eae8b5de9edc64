/*
 * Offers the switch between one colour and full colour and, below it, the settings of the mode in
 * force. The printer's defaultConfig decides whether there is a switch at all, the label's
 * printerConfig which side is current. A choice is dispatched as a change to printerConfig, and
 * the new state comes back through useAppState.
 */
import { Circle } from 'lucide-react';
import { updateLabelConfigWithAsync } from '../../actions/label/label';
import { COLOR_MODE, COLOR_MODE_1C, COLOR_MODE_FULL } from '../../model/constants';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { Switch } from '../../widgets/Switch';
import { InkLevelsDisplay } from '../printers/InkLevelsDisplay';
import { printerSelection, suppliesOf } from '../printers/printerChoices';
import { ColorSpaceMenu, SpaceCircles } from './ColorSpaceMenu';
import { FullColor } from './FullColor';
import { OneColor } from './OneColor';

/** Whether the label prints in one colour or in all, and how; printers of one colour have no choice. */
export const ColorArea = () => {
  const { dispatch } = useAppStore();
  const printers = useAppState((state) => state.printers);
  const selectedPrinter = useAppState((state) => state.selectedPrinter);
  const labelConfig = useAppState((state) => state.labelConfig);
  // Empty without a printer, or when the printer has no entry for COLOR_MODE. Further down only
  // its length counts, not which modes it holds.
  const modes: readonly string[] = selectedPrinter?.defaultConfig[COLOR_MODE] ?? [];
  if (modes.length === 0) return <OneColor />;

  // A value other than COLOR_MODE_FULL, a missing one included, counts as one colour, so one side
  // of the switch is always current.
  const isFull = labelConfig.printerConfig[COLOR_MODE] === COLOR_MODE_FULL;
  const supplies = suppliesOf(printers, printerSelection({ selectedPrinter, labelConfig }));
  // False when no supplies are found, and then neither side has help. Otherwise the levels go to
  // the current side alone, as each help is tied to isFull.
  const inks = supplies.length > 0 && <InkLevelsDisplay inkLevels={supplies} compact />;
  return (
    <>
      <Switch
        name="Colors"
        options={[
          {
            value: COLOR_MODE_1C,
            help: !isFull && inks,
            face: (
              <>
                <Circle size={14} aria-hidden />
                One Color
              </>
            ),
          },
          {
            value: COLOR_MODE_FULL,
            help: isFull && inks,
            face: (
              <>
                <SpaceCircles />
                Full Color
              </>
            ),
            more: <ColorSpaceMenu />,
          },
        ]}
        current={isFull ? COLOR_MODE_FULL : COLOR_MODE_1C}
        onChoose={(value) =>
          dispatch(updateLabelConfigWithAsync('printerConfig', { name: COLOR_MODE, value }))
        }
      />
      {isFull ? <FullColor /> : <OneColor />}
    </>
  );
};
