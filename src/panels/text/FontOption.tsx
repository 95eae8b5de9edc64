/*
 * Draws one row of a font list and the popup that appears over it. A single test for built-in
 * fonts picks both the icon and the help text, and the default flag only colours or fills that
 * icon. In the selected font's row the popup also has a button that dispatches the font's uuid as
 * the DEFAULT_FONT setting.
 */
import { Button } from '@mantine/core';
import { Monitor, Star } from 'lucide-react';
import { setSetting } from '../../actions/window/settings';
import { FontKindBuiltIn } from '../../model/constants';
import type { FontEntry } from '../../model/records';
import { useAppStore } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import styles from './text.module.css';
import { useFontSample } from './useFontSample';

interface FontOptionProps {
  readonly font: FontEntry;
  /** New texts take it. */
  readonly isDefault: boolean;
  /** The text has it now. */
  readonly isSelected: boolean;
}

/** A font's name in its own letters, with a star when it comes with the program. */
export const FontOption = ({ font, isDefault, isSelected }: FontOptionProps) => {
  const { dispatch } = useAppStore();
  // Undefined until the sample has loaded, so the name first appears in the inherited letters.
  const fontFamily = useFontSample(font);
  const isBuiltIn = font.raw.kind === FontKindBuiltIn;
  const icon = isBuiltIn ? (
    <Star color="var(--blue)" fill={isDefault ? 'var(--blue)' : 'none'} />
  ) : (
    <Monitor color={isDefault ? 'var(--blue)' : 'var(--soft)'} />
  );
  const help = isBuiltIn
    ? 'Font built-in to Tavrel and always available.'
    : 'Font may not be available on all computers.';
  // A font has to be the text's own before it can be made the default here; on the present default
  // the button is disabled.
  return (
    <OrvPopper
      hoverable
      content={
        isSelected ? (
          <>
            <p className={styles.help}>{help}</p>
            <Button
              size="xs"
              fullWidth
              leftSection={icon}
              variant="default"
              disabled={isDefault}
              onClick={() => dispatch(setSetting('DEFAULT_FONT', font.uuid))}
            >
              {isDefault ? 'Default Font' : 'Make Default'}
            </Button>
          </>
        ) : (
          help
        )
      }
    >
      <div className={styles.font}>
        {icon}
        <span style={{ fontFamily }}>{font.name}</span>
      </div>
    </OrvPopper>
  );
};
