/*
 * Builds the one theme object from which the component library takes its colours, sizes and
 * defaults. The named colours go through `shades`, which spreads four colours over the ten places
 * that the library expects; gray lists its ten by hand. Sizes that the library would work out from
 * a component's `size` are replaced through `vars` functions, which set the CSS variables its
 * style sheets read. What a screen passes as a prop still wins over `defaultProps`.
 */
import {
  ActionIcon,
  Button,
  Checkbox,
  createTheme,
  Input,
  type MantineColorsTuple,
  Menu,
  Modal,
  Popover,
  Select,
  Slider,
  Textarea,
  TextInput,
  Tooltip,
} from '@mantine/core';
import { colors } from './values';

/** Ten shades of which the screens use the strong one (6), its tints (0, 1) and its darker form (9). */
const shades = (tint: string, light: string, strong: string, dark: string): MantineColorsTuple => [
  tint,
  light,
  light,
  light,
  strong,
  strong,
  strong,
  strong,
  dark,
  dark,
];

/**
 * By the `size` of a button. A size that isn't listed gets 30px, as `sm` does.
 */
const buttonHeights: Record<string, string> = { xs: '26px', sm: '30px', md: '36px' };

/**
 * `primaryShade` is an index into the ten shades: a filled control without a colour of its own
 * takes blue[6], which is `colors.blue`. With `autoContrast` the text on a filled ground turns
 * from `white` to `black` where the ground's luminance is above 0.42.
 */
export const theme = createTheme({
  colors: {
    blue: shades(colors.blueTint, colors.blueLight, colors.blue, colors.blueDark),
    green: shades('#EFFAF1', '#D9F2DD', colors.green, '#125A20'),
    amber: shades(colors.amberTint, colors.amberLight, colors.amber, '#7A5600'),
    red: shades(colors.redTint, '#FBD9D9', colors.red, '#8E1B1B'),
    gray: [
      '#F7F8FA',
      colors.mist,
      colors.desk,
      colors.rule,
      colors.buttonEdge,
      colors.edge,
      colors.soft,
      colors.soft,
      '#333D4A',
      colors.ink,
    ],
  },
  primaryColor: 'blue',
  primaryShade: 6,
  autoContrast: true,
  luminanceThreshold: 0.42,
  black: colors.ink,
  white: colors.white,
  fontFamily: "'Source Sans Pro', sans-serif",
  fontSizes: { xs: '13px', sm: '15px', md: '15px', lg: '17px' },
  lineHeights: { xs: '17px', sm: '20px', md: '20px', lg: '22px' },
  headings: { fontFamily: "'Source Sans Pro', sans-serif", fontWeight: '600' },
  spacing: { xs: '4px', sm: '8px', md: '12px', lg: '16px', xl: '20px' },
  defaultRadius: 5,
  radius: { xs: '3px', sm: '5px', md: '8px' },
  cursorType: 'pointer',
  respectReducedMotion: true,
  components: {
    Button: Button.extend({
      defaultProps: { size: 'sm' },
      // Only `xs` is narrower and has smaller text: it gets 26px, 9px and 13px, whereas `md` gets
      // 36px but keeps the 12px and 15px of `sm`.
      vars: (_theme, { size }) => ({
        root: {
          '--button-height': buttonHeights[String(size)] ?? '30px',
          '--button-padding-x': size === 'xs' ? '9px' : '12px',
          '--button-fz': size === 'xs' ? '13px' : '15px',
        },
      }),
    }),
    ActionIcon: ActionIcon.extend({
      defaultProps: { variant: 'subtle', color: 'gray.9' },
      // A number is taken as pixels, so 24 gives 24px. Names such as "lg" make no difference here:
      // they give 30px, as does no size at all.
      vars: (_theme, { size }) => ({
        root: { '--ai-size': typeof size === 'number' ? `${size}px` : '30px' },
      }),
    }),
    Input: Input.extend({
      // The height is that of a `sm` button, so that both line up in a row. The 8px are for a
      // field without a left section: beside one they would put the text beneath it.
      vars: (_theme, { leftSection }) => ({
        wrapper: {
          '--input-height': '30px',
          '--input-fz': '15px',
          '--input-bd': colors.edge,
          '--input-padding-inline-start': leftSection ? undefined : '8px',
          '--input-section-size': '30px',
        },
      }),
    }),
    // What is typed is read as it prints: Hebrew from the right, with the numbers in their order.
    TextInput: TextInput.extend({ defaultProps: { dir: 'auto' } }),
    Textarea: Textarea.extend({ defaultProps: { dir: 'auto' } }),
    Select: Select.extend({ defaultProps: { checkIconPosition: 'right' } }),
    Checkbox: Checkbox.extend({ vars: () => ({ root: { '--checkbox-size': '16px' } }) }),
    Slider: Slider.extend({ defaultProps: { size: 4, thumbSize: 16, label: null } }),
    Tooltip: Tooltip.extend({
      defaultProps: { color: colors.ink, openDelay: 500, withArrow: true, multiline: true },
    }),
    Popover: Popover.extend({ defaultProps: { shadow: 'md' } }),
    // Its placeholder would be an entry without a name.
    Menu: Menu.extend({ defaultProps: { shadow: 'md', withInitialFocusPlaceholder: false } }),
    Modal: Modal.extend({
      defaultProps: {
        centered: true,
        radius: 8,
        overlayProps: { color: colors.ink, backgroundOpacity: 0.42, blur: 0 },
        transitionProps: { duration: 120, transition: 'fade' },
      },
    }),
  },
  shadows: {
    xs: '0 1px 2px rgba(27, 36, 48, 0.18)',
    sm: '0 1px 2px rgba(27, 36, 48, 0.18)',
    md: '0 8px 24px rgba(27, 36, 48, 0.17)',
    xl: '0 20px 48px rgba(27, 36, 48, 0.28)',
  },
});
