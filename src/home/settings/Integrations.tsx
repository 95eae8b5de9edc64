/*
 * Lists the integrations in the app's state, each with a line on its condition and buttons to
 * accept it, begin a label from it or remove it. Nothing is changed here: a click sends a request
 * with the integration's id, and the list follows once the state does. When accepting or removing
 * fails, the message appears in an error box.
 */
import { Button } from '@mantine/core';
import { showErrorBox } from '../../actions/window/windowDialogs';
import { request } from '../../messages/window/messages';
import type { AppIntegrationRecord } from '../../model/records';
import { useAppState } from '../../widgets/appStore';
import styles from './SettingsPage.module.css';

/** The other systems that send rows to this computer, or want to. */
export const Integrations = () => {
  const integrations = useAppState((state) => state.integrations);
  const entries = Object.entries(integrations);
  // Without entries not even the list is drawn, so its accessible name announces nothing empty.
  if (entries.length === 0) return null;
  return (
    <ul className={styles.integrations} aria-label="Connected systems">
      {entries.map(([id, record]) => (
        <Integration key={id} id={id} record={record} />
      ))}
    </ul>
  );
};

const Integration = ({ id, record }: { readonly id: string; readonly record: AppIntegrationRecord }) => {
  const { integration, accepted, filePath } = record;
  // An empty name falls back to the id too, so the accessible names of the buttons still tell the
  // rows apart.
  const name = integration?.name || id;
  return (
    <li>
      <div>
        <b>{name}</b>
        <p className={styles.state}>{stateText(record)}</p>
      </div>
      {!accepted && (
        <Button size="compact-sm" onClick={() => ask('acceptIntegration', id)} aria-label={`Accept ${name}`}>
          Accept
        </Button>
      )}
      {filePath && (
        <Button size="compact-sm" onClick={() => request('newWindow', { integration: id })}>
          New Label
        </Button>
      )}
      <Button
        size="compact-sm"
        variant="outline"
        onClick={() => ask('deleteIntegration', id)}
        aria-label={`Remove ${name}`}
      >
        Remove
      </Button>
    </li>
  );
};

/**
 * The order decides: an integration not yet accepted says so whatever its connection, and one that
 * is connected but not subscribed counts as "Not connected". The spreadsheet's name shows only
 * when all three hold.
 */
const stateText = ({ accepted, connected, subscribed, client }: AppIntegrationRecord): string => {
  if (!accepted) return 'Wants to send rows to this computer';
  if (!connected || !subscribed) return 'Not connected';
  return client?.reference?.spreadsheetName || 'Connected';
};

const ask = (name: 'acceptIntegration' | 'deleteIntegration', id: string): void => {
  request(name, id).catch(({ message }: Error) => showErrorBox('Integration', message));
};
