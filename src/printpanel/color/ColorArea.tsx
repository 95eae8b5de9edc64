import { Circle } from 'lucide-react';
import { updateLabelConfigWithAsync } from '../../actions/label/label';
import { COLOR_MODE, COLOR_MODE_1C, COLOR_MODE_FULL } from '../../model/constants';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { Switch } from '../../widgets/Switch';
import { ColorSpaceMenu, SpaceCircles } from './ColorSpaceMenu';
import { FullColor } from './FullColor';
import { OneColor } from './OneColor';

/** Whether the label prints in one colour or in all, and how; printers of one colour have no choice. */
export const ColorArea = () => {
  const { dispatch } = useAppStore();
  const modes: readonly string[] | undefined = useAppState(
    ({ selectedPrinter }) => selectedPrinter?.defaultConfig[COLOR_MODE],
  );
  const isFull = useAppState(({ labelConfig }) => labelConfig.printerConfig[COLOR_MODE] === COLOR_MODE_FULL);
  if (!modes?.length) return <OneColor />;
  return (
    <>
      <Switch
        name="Colors"
        options={[
          {
            value: COLOR_MODE_1C,
            face: (
              <>
                <Circle size={14} strokeWidth={1.75} aria-hidden />
                One Color
              </>
            ),
          },
          {
            value: COLOR_MODE_FULL,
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
