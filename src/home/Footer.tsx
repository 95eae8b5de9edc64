/*
 * Draws the bar below Home, with the help and settings entry and a button that shows the version,
 * whose popup gives the build number. The button hands nothing to HelpSettings directly: it
 * dispatches the index of the update pane to the store.
 */
import { Button } from '@mantine/core';
import { selectHelpSettingsIndex } from '../actions/window/ui';
import { getBuildNumber, getVersionReadable } from '../lib/identity';
import { useAppStore } from '../widgets/appStore';
import { OrvPopper } from '../widgets/OrvPopper';
import styles from './Footer.module.css';
import { HelpSettings } from './help/HelpSettings';
import { UpdatePaneIndex } from './help/panes';

export const Footer = () => {
  const { dispatch } = useAppStore();
  return (
    <footer className={styles.footer}>
      <HelpSettings />
      <OrvPopper position="top right" content={`Build #${getBuildNumber()}`}>
        <Button
          size="xs"
          variant="default"
          onClick={() => dispatch(selectHelpSettingsIndex(UpdatePaneIndex))}
        >
          v{getVersionReadable()}
        </Button>
      </OrvPopper>
    </footer>
  );
};
