/*
 * Holds the instructions that go with a copied integration address: how to use it from a shell,
 * over HTTP or through MQTT. The guides are plain functions of `urls`, without state or effects,
 * and set the finished addresses into commands and boxes that can be read and copied by hand.
 */
import { Alert, Code } from '@mantine/core';
import { StatusTopic, UrlTopic } from '../../remote/addresses';
import type { IntegrationUrls } from '../../remote/integrationUrls';
import styles from './integration.module.css';

interface GuideProps {
  readonly urls: IntegrationUrls;
}

/** The addresses quote themselves for a shell's double quotes. */
export const CommandGuide = ({ urls }: GuideProps) => (
  <>
    <h2>Command Integrations</h2>
    <h3>macOS</h3>
    <p>
      Open <Code>Terminal.app</Code> and use the <Code>open</Code> command:
    </p>
    <AddressBox>{`open "${urls.localCommandURL}"`}</AddressBox>
    <h3>Linux</h3>
    <p>
      Open a terminal and use the <Code>xdg-open</Code> command:
    </p>
    <AddressBox>{`xdg-open "${urls.localCommandURL}"`}</AddressBox>
    <h3>Windows</h3>
    <p>
      Open <Code>cmd</Code> and use the <Code>start</Code> command:
    </p>
    <AddressBox>{`start "" "${urls.localCommandURL}"`}</AddressBox>
  </>
);

/**
 * The warning about disabled HTTP stands below the addresses and does not replace them, so they
 * can be set up in another program before the setting is turned on.
 */
export const RestGuide = ({ urls }: GuideProps) => (
  <>
    <h2>REST API Integrations</h2>
    <h3>HTTP GET</h3>
    <p>Retrieve a rendered label image using the HTTP API</p>
    <AddressBox>{urls.apiGetEncodedURL}</AddressBox>
    <p>Note: Variables are URI encoded RJSON.</p>
    <h3>HTTP POST</h3>
    <p>Trigger printing using the HTTP API</p>
    <AddressBox>{urls.apiPostURL}</AddressBox>
    {!urls.httpEnabled && <Alert color="red">HTTP must be enabled in Tavrel Settings</Alert>}
    <PinningNote />
  </>
);

/**
 * The topics come from shared constants instead of being spelled out, so the instructions follow
 * when those change. As with HTTP, a disabled service adds a warning and hides nothing.
 */
export const MqttGuide = ({ urls }: GuideProps) => (
  <>
    <h2>MQTT Integrations</h2>
    <h3>URL Payload</h3>
    <AddressBox>{urls.mqttURL}</AddressBox>
    <p>
      Publish the URL Payload to topic <Code>{UrlTopic}</Code>
    </p>
    <p>
      Subscribe to topic <Code>{StatusTopic}</Code> for process logging.
    </p>
    {!urls.mqttEnabled && <Alert color="red">MQTT must be enabled in Tavrel Settings</Alert>}
    <PinningNote />
  </>
);

const PinningNote = () => <Alert color="orange">Design must be pinned on the Home screen</Alert>;

/**
 * Accepts null for an address that could not be given; React then draws an empty box.
 */
const AddressBox = ({ children }: { children: string | null }) => (
  <div className={styles.address}>{children}</div>
);
