import '@mantine/core/styles.css';
import './theme.css';
import { type CSSVariablesResolver, MantineProvider } from '@mantine/core';
import { LucideProvider } from 'lucide-react';
import type { ReactNode } from 'react';
import { theme } from './theme';
import { colors } from './values';

/** Style sheets read the same colours as variables: `blueTint` is `--blue-tint`. */
const cssVariablesResolver: CSSVariablesResolver = () => ({
  variables: Object.fromEntries(
    Object.entries(colors).map(([name, value]) => [
      `--${name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}`,
      value,
    ]),
  ),
  light: {
    '--mantine-color-disabled-color': colors.soft,
    '--mantine-color-placeholder': colors.soft,
  },
  dark: {},
});

/** Gives every screen inside it the application's look. */
export const AppTheme = ({ children }: { children: ReactNode }) => (
  <MantineProvider theme={theme} forceColorScheme="light" cssVariablesResolver={cssVariablesResolver}>
    <LucideProvider size={16} strokeWidth={1.75}>
      {children}
    </LucideProvider>
  </MantineProvider>
);
