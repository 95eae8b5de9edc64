/*
 * Lays out the settings, help, about and update panes as tabs in one dialog. A single table of
 * panes feeds both the tab list and the panels, so the two cannot drift apart. The dialog is
 * controlled from outside: choosing a tab or closing calls select, and the new pane and opened
 * come back as props.
 */
import { Modal, Tabs } from '@mantine/core';
import { CircleHelp, type LucideIcon, Newspaper, RefreshCw, Settings } from 'lucide-react';
import type { ReactNode } from 'react';
import { LateModal } from '../../widgets/LateModal';
import { SettingsPage } from '../settings/SettingsPage';
import { SettingsText } from '../settings/SettingsText';
import { OtaPage } from '../updates/Ota';
import { AboutPane } from './AboutPane';
import { changelogMarkdown } from './changelog';
import { HelpPane } from './HelpPane';
import styles from './HelpSettingsModal.module.css';
import { Prose } from './Prose';
import { AboutPaneIndex, HelpPaneIndex, SettingsPaneIndex, UpdatePaneIndex } from './panes';

interface HelpSettingsModalProps {
  readonly opened: boolean;
  /** The pane that is open, or was until now. */
  readonly pane: number;
  /**
   * Takes the index of a pane to show, or null to close the dialog.
   */
  readonly select: (pane: number | null) => void;
  /**
   * Only handed through to the about pane, together with showLicenses.
   */
  readonly showsLicenses: boolean;
  readonly showLicenses: () => void;
}

/** Settings, help, about and versions, each on a tab. */
const HelpSettingsModal = ({ opened, pane, select, showsLicenses, showLicenses }: HelpSettingsModalProps) => {
  // The order here is the order of the tabs. Each index must be unique, as it serves as React key
  // and as the value that ties a tab to its panel.
  const panes: readonly { index: number; title: string; icon: LucideIcon; content: ReactNode }[] = [
    { index: SettingsPaneIndex, title: SettingsText, icon: Settings, content: <SettingsPage /> },
    { index: HelpPaneIndex, title: 'Help', icon: CircleHelp, content: <HelpPane /> },
    {
      index: AboutPaneIndex,
      title: 'About',
      icon: Newspaper,
      content: <AboutPane showsLicenses={showsLicenses} showLicenses={showLicenses} />,
    },
    {
      index: UpdatePaneIndex,
      title: 'Update',
      icon: RefreshCw,
      content: (
        <>
          <OtaPage />
          <h2>Past Versions</h2>
          <Prose html={changelogMarkdown} />
        </>
      ),
    },
  ];
  // Mantine's tabs identify themselves by strings, so the index is turned into text for them and
  // back into a number for select. The dialog's own close button is switched off because the head
  // places one beside the tabs.
  return (
    <LateModal
      opened={opened}
      onClose={() => select(null)}
      size={840}
      withCloseButton={false}
      styles={{ body: { padding: 0 } }}
    >
      <Tabs className={styles.tabs} value={String(pane)} onChange={(value) => select(Number(value))}>
        <div className={styles.head}>
          <Modal.Title className={styles.name}>{SettingsText}</Modal.Title>
          <Tabs.List grow className={styles.list}>
            {panes.map(({ index, title, icon: Icon }) => (
              <Tabs.Tab className={styles.tab} key={index} value={String(index)} leftSection={<Icon />}>
                {title}
              </Tabs.Tab>
            ))}
          </Tabs.List>
          <Modal.CloseButton aria-label="Close" />
        </div>
        {panes.map(({ index, content }) => (
          <Tabs.Panel key={index} value={String(index)} className={styles.pane}>
            {content}
          </Tabs.Panel>
        ))}
      </Tabs>
    </LateModal>
  );
};

/**
 * React's lazy, through which HelpSettings loads this, takes the component from the default
 * export.
 */
export default HelpSettingsModal;
