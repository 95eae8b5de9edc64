/*
 * Draws the update page from the ota state; its buttons only dispatch actions, and the page
 * changes when the state does. The progress tells the phase: at 0 a found update can be
 * downloaded, between 0 and 100 it can be cancelled, and at 100 it can be installed.
 */
import { Button, Group } from '@mantine/core';
import { useEffect, useState } from 'react';
import { cancel, checkForUpdates, download, install } from '../../actions/window/updates';
import { calendarDate, loadDates } from '../../variables/dates';
import { useAppState, useAppStore } from '../../widgets/appStore';
import styles from './Ota.module.css';
import { updateStatus } from './updateStatus';

/** Looks for a newer version, and fetches and installs it. */
export const OtaPage = () => {
  const ota = useAppState((state) => state.ota);
  const { dispatch } = useAppStore();
  // Stays below the hooks, which React needs to run in the same order at every render.
  if (!ota.enabled) return null;
  const { checkingForOta, checkTimestamp, updateAvailable } = ota;
  // Cut, not rounded: 99.9 stays 99, so Install waits for the full 100. The status sentence cuts
  // the same way and agrees with the buttons.
  const percent = Math.trunc(ota.progress);
  const isDownloading = percent > 0 && percent < 100;
  const canDownload = updateAvailable === true && percent === 0;
  return (
    <section className={styles.box} aria-labelledby="update-status">
      <h2 id="update-status" aria-live="polite">
        {updateStatus(ota)}
      </h2>
      <Group gap={8}>
        <Button
          variant="default"
          disabled={checkingForOta || percent > 0}
          onClick={() => dispatch(checkForUpdates())}
        >
          Check For Updates
        </Button>
        {(canDownload || percent > 0) && (
          <Button disabled={!canDownload} onClick={() => dispatch(download())}>
            {percent === 0 ? 'Download' : isDownloading ? `Downloading ${percent}%` : 'Download Complete'}
          </Button>
        )}
        {isDownloading && (
          <Button variant="default" onClick={() => dispatch(cancel())}>
            Cancel
          </Button>
        )}
        {percent === 100 && (
          <Button color="green" onClick={() => dispatch(install())}>
            Install
          </Button>
        )}
      </Group>
      {checkTimestamp > 0 && <LastChecked time={checkTimestamp} />}
    </section>
  );
};

const LastChecked = ({ time }: { time: number }) => {
  const [isReady, setReady] = useState(false);
  // The date is written only after loadDates has finished. The void keeps the promise from being
  // returned, since React would take it for a cleanup function.
  useEffect(() => void loadDates().then(() => setReady(true)), []);
  return isReady && <p>Last checked {calendarDate(new Date(time)).toLowerCase()}</p>;
};
