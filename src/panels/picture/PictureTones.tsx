/*
 * Offers what shapes a picture's dots: inverting, hiding single colours, brightness and the kind
 * of dither. Where the printer prints colours, nothing of it is drawn. The colours travel as
 * comma-separated texts, one for those of the picture and one for those that are hidden; they are
 * split for the buttons and joined again when one is pressed. The brightness slider names its
 * setting itself, while the other controls are handed `config` and `change`.
 */
import { ActionIcon, Group } from '@mantine/core';
import { Check, X } from 'lucide-react';
import {
  DITHER_KIND_IMAGE_DEFAULT,
  DitherDescription,
  DitherKindMap,
  DitherKinds,
} from '../../model/constants';
import { printsColors } from '../../model/labelForPrinter';
import { useAppState } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { Choice, PanelMenu } from '../../widgets/PanelMenu';
import { FieldSlider } from '../../widgets/Slider';
import type { SettingsProps } from '../objectPanel';
import styles from './picture.module.css';
import { toggledColor } from './pictureTexts';

/** How a picture becomes black dots, where it prints in one colour. `hasPalette`: its colours can be hidden one by one. */
export const PictureTones = (props: SettingsProps & { hasPalette?: boolean }) => {
  // Brightness is stored from -1 to 1 but shown and typed as a percentage: 0.25 shows as 25%, and
  // a typed 25 is divided by 100 again.
  const { config, change, hasPalette = false } = props;
  // The hook runs before this return and none follows it, so the order of hooks holds when the
  // printer changes. A hook added further down would break that.
  if (useAppState(printsColors)) return null;
  return (
    <>
      <Group gap={4}>
        <InverterCheckbox config={config} change={change} />
        {hasPalette && <ToggleColors config={config} change={change} />}
      </Group>
      <FieldSlider
        name="brightness"
        description="Level"
        default={0}
        min={-1}
        max={1}
        step={0.01}
        formatDisplayValue={(value) => `${Math.round(value * 100)}%`}
        formatEditValue={(value) => Math.round(value * 100)}
        parseEditValue={(text) => Number(text) / 100}
      />
      <DitherMenu config={config} change={change} />
    </>
  );
};

/**
 * An absent setting counts as not inverted, and a click stores a plain true or false. The cross
 * stands for inverted, the tick for normal.
 */
const InverterCheckbox = ({ config, change }: SettingsProps) => (
  <OrvPopper position="top left" content={config.invert ? 'Click to normalize' : 'Click to invert'}>
    <ActionIcon
      size={22}
      radius="xl"
      variant={config.invert ? 'filled' : 'default'}
      color="dark"
      aria-label="Invert"
      aria-pressed={Boolean(config.invert)}
      onClick={() => change('invert', !config.invert)}
    >
      {config.invert ? <X size={14} /> : <Check size={14} />}
    </ActionIcon>
  </OrvPopper>
);

/** The colours of the picture; each can be left out. */
const ToggleColors = ({ config, change }: SettingsProps) => {
  // Both lists are compared as exact text, so a hidden colour must be written just as it is in
  // `colors`. Pressed means shown. With "#111111" hidden, a click on "#aabbcc" stores
  // "#aabbcc,#111111"; a second click takes it out again.
  const hidden = listOf(config.hiddenColors);
  return listOf(config.colors).map((color) => {
    const isHidden = hidden.includes(color);
    return (
      <OrvPopper
        key={color}
        position="top left"
        content={isHidden ? 'Click to show color' : 'Click to hide color'}
      >
        <ActionIcon
          size={22}
          radius="xl"
          variant="filled"
          color={color}
          autoContrast
          className={styles.color}
          aria-label={color}
          aria-pressed={!isHidden}
          onClick={() => change('hiddenColors', toggledColor(hidden, color))}
        >
          {isHidden ? <X size={14} /> : <Check size={14} />}
        </ActionIcon>
      </OrvPopper>
    );
  });
};

/**
 * Splitting an empty text gives one empty entry, not none. Without the filter, a picture without
 * colours would get a button with no colour.
 */
const listOf = (colors: unknown): readonly string[] =>
  String(colors ?? '')
    .split(',')
    .filter((color) => color !== '');

const DitherMenu = ({ config, change }: SettingsProps) => {
  // The default is marked in the menu like a stored choice, though nothing is stored until the
  // user chooses.
  const kindId = config.kindId ?? DITHER_KIND_IMAGE_DEFAULT;
  // An id that the map lacks shows the name of the first kind, so the face is never without a
  // name; the setting itself isn't corrected.
  const current = DitherKindMap.get(kindId) ?? DitherKinds[0]!;
  return (
    <OrvPopper content={`${DitherDescription} This option only affects this image.`}>
      <div className={styles.menu}>
        <PanelMenu name={`${current.name} Dither`}>
          {DitherKinds.map(({ id, name, description }) => (
            <Choice
              key={id}
              isChosen={id === kindId}
              onChoose={() => change('kindId', id)}
              title={description}
            >
              {name}
            </Choice>
          ))}
        </PanelMenu>
      </div>
    </OrvPopper>
  );
};
