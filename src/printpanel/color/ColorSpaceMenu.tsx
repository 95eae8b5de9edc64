/*
 * Shows and changes the colour space for full colour. The circles and the menu read the same form
 * field through one hook, so a choice in the menu recolours the circles too.
 */
import { Menu, UnstyledButton } from '@mantine/core';
import { ChevronDown } from 'lucide-react';
import { COLOR_SPACE, COLOR_SPACE_CMYK, COLOR_SPACE_DEFAULT, COLOR_SPACE_RGB } from '../../model/constants';
import { useField } from '../../widgets/form/FormScope';
import { Choice } from '../../widgets/PanelMenu';
import styles from './color.module.css';

/**
 * The order counts: the menu lists the spaces in it, and SpaceCircles falls back on index 1, which
 * is RGB.
 */
const spaces = [
  { space: COLOR_SPACE_CMYK, name: 'CMYK', colors: ['#0089B8', '#D4358B', '#B58900'] },
  { space: COLOR_SPACE_RGB, name: 'RGB', colors: ['#C62B2B', '#1C7C2E', '#1D70C5'] },
] as const;

const useColorSpace = () => {
  const { value, change } = useField(COLOR_SPACE);
  // An unset field reads as the default, for the circles and the menu alike.
  const space: string = value ?? COLOR_SPACE_DEFAULT;
  return { space, change };
};

/** Three circles in the colours that the space mixes. */
export const SpaceCircles = () => {
  const { space } = useColorSpace();
  // A value that matches neither space still gets circles, those of RGB, whereas the menu then
  // marks no choice.
  const { colors } = spaces.find((known) => known.space === space) ?? spaces[1];
  // The centres lie at x = 7, 15 and 23. With a radius of 6 and steps of 8, neighbouring circles
  // overlap by 4.
  return (
    <svg width="30" height="14" viewBox="0 0 30 14" aria-hidden className={styles.circles}>
      {colors.map((color, index) => (
        <circle key={color} cx={7 + index * 8} cy="7" r="6" stroke={color} />
      ))}
    </svg>
  );
};

/** Whether full colours are mixed for paper or for light. */
export const ColorSpaceMenu = () => {
  const { space, change } = useColorSpace();
  return (
    <Menu position="bottom-end" width={140}>
      <Menu.Target>
        <UnstyledButton className={styles.space} aria-label="Color Space">
          <ChevronDown />
        </UnstyledButton>
      </Menu.Target>
      <Menu.Dropdown>
        {spaces.map(({ space: offered, name }) => (
          <Choice key={name} isChosen={offered === space} onChoose={() => change(offered)}>
            {name}
          </Choice>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
};
