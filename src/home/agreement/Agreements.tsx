/*
 * Puts up to two blocking dialogs in front of the user, first the licence and then the usage data
 * question. Which one is open is derived from the settings in the app store, and the components
 * keep no state of their own. An answer is therefore only sent off, and its dialog closes once the
 * changed setting comes back through useAppState. When isStoreBuild() is true, the licence step is
 * skipped and only the second question remains.
 */
import { Button, Modal } from '@mantine/core';
import type { ReactNode } from 'react';
import { setSetting } from '../../actions/window/settings';
import { isStoreBuild } from '../../lib/identity';
import { request } from '../../messages/window/messages';
import { useAppState, useAppStore } from '../../widgets/appStore';
import { eulaMarkdown } from '../help/eula';
import { Prose } from '../help/Prose';
import styles from './Agreements.module.css';
import { eulaUpdatedTs, isAccepted } from './agreementDate';

/** What the user has to answer before the first design, one question after the other. */
export const Agreements = () => {
  // Number() decides here what counts as loaded: null becomes 0 and passes, while undefined
  // becomes NaN and fails the comparison, so nothing is asked for it.
  const { eulaAcceptedTs, trackUsageTs } = useAppState(({ settings }) => settings);
  // Below 0 until the settings have come.
  const isAsked = !isStoreBuild() && Number(eulaAcceptedTs) >= 0 && !isAccepted(eulaAcceptedTs);
  // Both dialogs stay mounted and just one can be open, because the second requires !isAsked. It
  // shows while trackUsageTs is 0 or less.
  return (
    <>
      <EULA opened={isAsked} />
      <TrackerAgreement opened={!isAsked && trackUsageTs <= 0} />
    </>
  );
};

/**
 * The date is that of the agreement's text, not the moment of the click, since isAccepted compares
 * the two. It is null when the text names no date, which isAccepted then expects. A failed request
 * is only logged: the setting stays as it was, so the question remains open and can be answered
 * again.
 */
const acceptEulaTs = (date: string | null) =>
  request('setSetting', { key: 'eulaAcceptedTs', value: date }).catch((error: Error) =>
    console.error(`acceptEulaTs: ${error.message}`),
  );

const EULA = ({ opened }: { opened: boolean }) => (
  <Question opened={opened} label="End User License Agreement">
    <Prose html={eulaMarkdown} />
    <p>Click the button below to begin using this software at your own risk.</p>
    <div className={styles.answers}>
      <Button size="md" color="green" onClick={() => acceptEulaTs(eulaUpdatedTs)}>
        Yes, I Have Read And I Agree To The Above
      </Button>
      <Button size="md" color="red" variant="outline" onClick={() => request('quitNow')}>
        No, Quit Now
      </Button>
    </div>
  </Question>
);

const TrackerAgreement = ({ opened }: { opened: boolean }) => {
  // Either answer goes through the store as a setting, whereas the licence answer above is
  // requested directly.
  const { dispatch } = useAppStore();
  const acceptTracker = (isAllowed: boolean) => dispatch(setSetting('trackUsage', isAllowed));
  return (
    <Question opened={opened} label="Help Make Tavrel Better">
      <h1>Help Make Tavrel Better</h1>
      <p>
        With your permission, this app would like to collect anonymous usage data about your app experience.
        This may include printer make, model, serial number, label sizes, and which screens are used. We do
        not collect private information such as text or images from your label designs.
      </p>
      <div className={styles.answers}>
        <Button size="md" color="green" onClick={() => acceptTracker(true)}>
          Collect and Send Usage Data
        </Button>
        <Button size="md" color="red" variant="outline" onClick={() => acceptTracker(false)}>
          No Thanks, Stay Private
        </Button>
        <p>If you change your mind you can edit this option in Tavrel Preferences.</p>
      </div>
    </Question>
  );
};

interface QuestionProps {
  readonly opened: boolean;
  readonly label: string;
  readonly children: ReactNode;
}

/** Only an answer closes it. */
const Question = ({ opened, label, children }: QuestionProps) => (
  <Modal.Root opened={opened} onClose={() => {}} closeOnEscape={false} closeOnClickOutside={false} size={760}>
    <Modal.Overlay blur={4} />
    <Modal.Content aria-label={label}>
      <Modal.Body className={styles.question}>{children}</Modal.Body>
    </Modal.Content>
  </Modal.Root>
);
