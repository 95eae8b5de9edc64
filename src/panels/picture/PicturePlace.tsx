import { Button, Stack } from '@mantine/core';
import { Flag, LockKeyhole, LockKeyholeOpen } from 'lucide-react';
import { printsColors } from '../../model/labelForPrinter';
import { AnchorDropdown, AnchorTitle } from '../../widgets/AnchorDropdown';
import { useAppState } from '../../widgets/appStore';
import { ControlRow, RowButton } from '../../widgets/ControlRow';
import { OrvPopper } from '../../widgets/OrvPopper';
import { FillForm } from '../colors/FillForm';
import type { ObjectFormProps } from '../objectPanel';
import { ScaleDropdown } from './PictureTones';
import { shortScale, toggledSide } from './pictureTexts';

type Props = Pick<ObjectFormProps, 'config' | 'change'>;

/** A picture's size, place and colour. `isLoaded`: its size may follow a box instead of its file. */
export const PicturePlace = ({ config, change, isLoaded = false }: Props & { isLoaded?: boolean }) => {
  const isColored = useAppState(printsColors);
  return (
    <ControlRow name="Place">
      <ScaleDropdown config={config} change={change} format={isLoaded ? shortScale : undefined} />
      {isLoaded && <AdjustImageScaleToFitButton config={config} change={change} />}
      {isColored && <WhiteTransparencyCheckbox config={config} change={change} />}
      <AnchorDropdown title={AnchorTitle} config={config} change={change} />
      {!isColored && <FillForm isImage config={config} change={change} />}
    </ControlRow>
  );
};

const WhiteTransparencyCheckbox = ({ config, change }: Props) => {
  const isOn = config.makeWhiteTransparent === true;
  return (
    <OrvPopper position="top left" content={isOn ? 'Click to keep white' : 'Click to make white transparent'}>
      <RowButton
        icon={Flag}
        name="White is transparent"
        isOn={isOn}
        onClick={() => change('makeWhiteTransparent', !isOn)}
      />
    </OrvPopper>
  );
};

const AdjustImageScaleToFitButton = ({ config, change }: Props) => {
  const sides = typeof config.rescaleImageToFit === 'string' ? config.rescaleImageToFit : '';
  const isOn = sides !== '';
  const store = (value: string | false) => change('rescaleImageToFit', value);
  return (
    <OrvPopper
      hoverable
      position="bottom center"
      content={
        <Stack gap={6}>
          <div className="section-heading">
            {isOn ? 'Images will be resized to fit.' : 'Images will load at their original size.'}
          </div>
          {(['width', 'height'] as const).map((side) => (
            <Button
              key={side}
              variant={sides.includes(side) ? 'filled' : 'default'}
              aria-pressed={sides.includes(side)}
              onClick={() => store(toggledSide(sides, side))}
            >
              {side === 'width' ? 'Lock Width' : 'Lock Height'}
            </Button>
          ))}
          {isOn && (
            <Button size="xs" variant="default" onClick={() => store(false)}>
              None
            </Button>
          )}
        </Stack>
      }
    >
      <RowButton
        icon={isOn ? LockKeyhole : LockKeyholeOpen}
        name="Fit to size"
        isOn={isOn}
        onClick={() => store(isOn ? false : 'heightwidth')}
      />
    </OrvPopper>
  );
};
