/*
 * Lays out one row of controls for a picture's scale, colour and anchor, each of which writes its
 * setting through `change`. Two things decide what stands in the row. The printer decides between
 * making white transparent, where it prints colours, and a fill, where it doesn't. `isLoaded` adds
 * the button that fits pictures to a size and shortens the scale on the menu's face.
 */
import { Button, Stack } from '@mantine/core';
import { Flag, LockKeyhole, LockKeyholeOpen } from 'lucide-react';
import { roundToPrecision } from '../../lib/numbers';
import { printsColors } from '../../model/labelForPrinter';
import { AnchorDropdown, AnchorTitle } from '../../widgets/AnchorDropdown';
import { useAppState } from '../../widgets/appStore';
import { ControlRow, RowButton } from '../../widgets/ControlRow';
import { OrvPopper } from '../../widgets/OrvPopper';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import { FillForm } from '../colors/FillForm';
import type { SettingsProps } from '../objectPanel';
import styles from './picture.module.css';
import { shortScale, toggledSide } from './pictureTexts';

/** A picture's size, place and colour. `isLoaded`: its size may follow a box instead of its file. */
export const PicturePlace = ({
  config,
  change,
  isLoaded = false,
}: SettingsProps & { isLoaded?: boolean }) => {
  const isColored = useAppState(printsColors);
  return (
    <ControlRow name="Place">
      <ScaleDropdown config={config} change={change} format={isLoaded ? shortScale : plainScale} />
      {isLoaded && <AdjustImageScaleToFitButton config={config} change={change} />}
      {isColored && <WhiteTransparencyCheckbox config={config} change={change} />}
      <AnchorDropdown title={AnchorTitle} config={config} change={change} />
      {!isColored && <FillForm isImage config={config} change={change} />}
    </ControlRow>
  );
};

const WhiteTransparencyCheckbox = ({ config, change }: SettingsProps) => {
  // A setting that was never made counts as off, so the first click stores true.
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

/**
 * Keeps the locked sides as one string in which `width` and `height` are looked up by name, so
 * their order doesn't matter. With "heightwidth" stored, pressing Lock Width leaves "height", and
 * pressing Lock Height after that leaves an empty string.
 */
const AdjustImageScaleToFitButton = ({ config, change }: SettingsProps) => {
  // False, an absent setting and an empty string all come out as no locked side.
  const sides = typeof config.rescaleImageToFit === 'string' ? config.rescaleImageToFit : '';
  const isOn = sides !== '';
  // None and the row's button store false, while unlocking the last side stores an empty string;
  // both read as off above. Turning the button on locks both sides at once.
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

/**
 * The scales on offer. The stored scale may lie between them, as 1.33 does; then the face shows it
 * and no entry is marked.
 */
const scales = [0.25, 0.5, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10];

interface ScaleProps extends SettingsProps {
  /** The scale as its face shows it. */
  readonly format: (scale: number) => string;
}

/**
 * `format` shapes just the face of the menu; the entries show their scale unrounded.
 */
const ScaleDropdown = ({ config, change, format }: ScaleProps) => {
  // An absent scale, 0 or a text that is no number counts as 1, so the face can't read "NaNx".
  const scale = Number(config.scale) || 1;
  return (
    <OrvPopper position="top left" content="Image scale is limited by size of label.">
      <div className={styles.menu}>
        <PanelMenu name={`${format(scale)}x`} width={120}>
          {scales.map((size) => (
            <Choice key={size} isChosen={size === scale} onChoose={() => change('scale', size)}>
              {`${size}x`}
            </Choice>
          ))}
        </PanelMenu>
      </div>
    </OrvPopper>
  );
};

/**
 * Rounds to two decimals for the face alone: 1.333 shows as 1.33, and the setting keeps its value.
 */
const plainScale = (scale: number): string => String(roundToPrecision(scale, 2));
