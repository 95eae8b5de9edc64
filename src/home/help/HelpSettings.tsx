/*
 * Shows the settings button and a video link, and hosts the dialog with settings, help and
 * versions. The store's helpSettingsIndex says which pane is open, with null for closed, so other
 * code can open the dialog through the store too. The dialog's code is fetched when a pane is
 * first wanted, and the dialog then stays mounted.
 */
import { ActionIcon } from '@mantine/core';
import { Settings, Video } from 'lucide-react';
import { lazy, Suspense, useState } from 'react';
import { selectHelpSettingsIndex } from '../../actions/window/ui';
import { GETTING_STARTED_VIDEO } from '../../lib/links';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { IconButton } from '../../widgets/IconButton';
import { OrvPopper } from '../../widgets/OrvPopper';
import { SettingsText } from '../settings/SettingsText';
import styles from './HelpSettings.module.css';
import { SettingsPaneIndex } from './panes';

// Home starts without it.
const HelpSettingsModal = lazy(() => import('./HelpSettingsModal'));

/** The way to everything that is no design: settings, help, versions. */
export const HelpSettings = () => {
  const { dispatch } = useAppStore();
  const index = useAppState(({ ui }) => ui.helpSettingsIndex);
  // Keeps the pane after the index has gone back to null. With index 2 and then null, lastPane
  // stays 2, so the closing dialog still has its content.
  const [lastPane, setLastPane] = useState(index);
  // Setting state while rendering makes React render again at once, before the children see the
  // old pane. The comparison with lastPane ends that loop.
  if (index !== null && index !== lastPane) setLastPane(index);
  // Lives here and not in the about pane, so the licences remain shown after switching tabs or
  // closing the dialog.
  const [showsLicenses, setShowsLicenses] = useState(false);
  const select = (pane: number | null) => dispatch(selectHelpSettingsIndex(pane));
  return (
    <div className={styles.entry}>
      <IconButton
        icon={Settings}
        name={SettingsText}
        iconSize={18}
        position="top left"
        onClick={() => select(SettingsPaneIndex)}
      />
      {!import.meta.env.DEV && (
        <OrvPopper position="top left" content="Watch Video To Become A Tavrel Pro">
          <ActionIcon
            component="a"
            href={GETTING_STARTED_VIDEO}
            color="blue.6"
            aria-label="Watch Video To Become A Tavrel Pro"
          >
            <Video size={18} />
          </ActionIcon>
        </OrvPopper>
      )}
      <Suspense>
        {lastPane !== null && (
          <HelpSettingsModal
            opened={index !== null}
            pane={lastPane}
            select={select}
            showsLicenses={showsLicenses}
            showLicenses={() => setShowsLicenses(true)}
          />
        )}
      </Suspense>
    </div>
  );
};
