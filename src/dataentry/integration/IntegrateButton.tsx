/*
 * Offers the addresses by which other programs can print the design, worked out from the app state
 * when the popup's content renders. That result either carries an error, which is shown alone, or
 * leads to the copy buttons. A press writes the address to the clipboard and then remembers which
 * one it was; this single piece of state highlights the button and picks the guide.
 */
import { Alert, Button } from '@mantine/core';
import { Book } from 'lucide-react';
import { useState } from 'react';
import { writeClipboardText } from '../../desktop/window/clipboard';
import { INTEGRATION_HELP } from '../../lib/links';
import { request } from '../../messages/window/messages';
import { type IntegrationUrls, StateToIntegrationPayload } from '../../remote/integrationUrls';
import { useAppState } from '../../widgets/appStore';
import { OrvPopper } from '../../widgets/OrvPopper';
import { GuidePanel } from './GuidePanel';
import { CommandGuide, MqttGuide, RestGuide } from './guides';
import styles from './integration.module.css';

/** Shows how other programs print this design. */
export const IntegrateButton = () => (
  <OrvPopper on="click" position="top right" hideOnScroll flowing content={<Integrations />}>
    <Button variant="default">Integrate</Button>
  </OrvPopper>
);

type Address = 'localCommandURL' | 'mqttURL' | 'apiGetEncodedURL' | 'apiPostURL' | 'browserURL';

/**
 * Sets the order and titles of the buttons and the guide that follows a copy. Both HTTP addresses
 * share one guide, so going from one to the other keeps the same panel open. Null means that a
 * copy opens no guide.
 */
const addresses: readonly (readonly [Address, string, typeof CommandGuide | null])[] = [
  ['localCommandURL', 'Command URL', CommandGuide],
  ['mqttURL', 'MQTT URL', MqttGuide],
  ['apiGetEncodedURL', 'HTTP GET URL', RestGuide],
  ['apiPostURL', 'HTTP POST URL', RestGuide],
  ['browserURL', 'Browser URL', null],
];

const Integrations = () => {
  // The addresses depend on the state as a whole, so the selector narrows nothing down and they
  // follow changes made while the popup is open.
  const urls = StateToIntegrationPayload(useAppState((state) => state));
  return (
    <div className={styles.integrations}>
      <h2>Advanced Integrations</h2>
      <p>
        Print this label from other apps using integration URLs. Click a button to copy the URL to the
        clipboard.
      </p>
      {urls.error ? <Alert color="red">{urls.error}</Alert> : <CopyButtons urls={urls} />}
    </div>
  );
};

const CopyButtons = ({ urls }: { urls: IntegrationUrls }) => {
  // Closing the guide sets this back to null, which also takes the highlight off the button.
  const [copied, setCopied] = useState<Address | null>(null);
  // Before the first copy `find` yields undefined; after 'browserURL' it finds an entry that holds
  // null. Neither shows a guide.
  const Guide = addresses.find(([address]) => address === copied)?.[2];
  const copy = async (address: Address) => {
    // The choice is noted after the write has finished: if the write rejects, neither the
    // highlight nor a guide suggests that something was copied.
    await writeClipboardText(urls[address]!);
    setCopied(address);
  };
  return (
    <>
      {urls.areAhead && (
        <Alert color="orange">Save the design first: other programs print it as saved.</Alert>
      )}
      <div className={styles.addresses}>
        {addresses.map(([address, title]) => (
          <Button
            key={address}
            variant={address === copied ? 'light' : 'default'}
            onClick={() => copy(address)}
          >
            {title}
          </Button>
        ))}
      </div>
      <Button fullWidth leftSection={<Book />} onClick={() => request('openLink', INTEGRATION_HELP)}>
        Integration Help
      </Button>
      {Guide && (
        <GuidePanel onClose={() => setCopied(null)}>
          <Guide urls={urls} />
        </GuidePanel>
      )}
    </>
  );
};
